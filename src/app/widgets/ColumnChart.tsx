import { useLayoutEffect, useRef } from "react";
import { ChartTable } from "./ChartTable";
import styles from "./ColumnChart.module.css";
import { classNames } from "./classNames";

export interface ChartColumn {
  readonly key: string;
  /** What stands below the column, the first line in bold. */
  readonly lines: readonly string[];
  /** The figure above it. */
  readonly text: string;
  /** Its height, of the highest possible one. */
  readonly percent: number;
  /** Nothing is higher. */
  readonly isPeak?: boolean | undefined;
  /** The whole figure, for who points at the column. */
  readonly tip?: string | undefined;
}

/** Columns side by side. Where they don't fit, they scroll sideways. */
export function ColumnChart({
  label,
  columns,
  latestKey,
}: {
  label: string;
  columns: readonly ChartColumn[];
  /** Of the column that is in sight at first, with those before it. */
  latestKey?: string | undefined;
}) {
  const chart = useRef<HTMLDivElement>(null);
  const columnsBox = useRef<HTMLDivElement>(null);
  const latest = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    if (!latestKey) return;
    // Again when the typeface arrives, whose figures are wider, or a scroll bar beside the page.
    const observer = new ResizeObserver(() => {
      if (!chart.current || !columnsBox.current || !latest.current) return;
      const { offsetLeft, offsetWidth } = latest.current;
      const cut = Math.max(0, offsetLeft + offsetWidth - chart.current.clientWidth);
      // It begins with a whole column; behind the last one there is room for that.
      const all = columnsBox.current.querySelectorAll<HTMLElement>(`.${styles.column}`);
      const start = [...all].find((column) => column.offsetLeft >= cut)?.offsetLeft ?? cut;
      columnsBox.current.style.paddingRight = `${start - cut}px`;
      chart.current.scrollLeft = start;
    });
    for (const part of [chart.current, columnsBox.current]) if (part) observer.observe(part);
    return () => observer.disconnect();
  }, [latestKey]);

  return (
    <div ref={chart} className={styles.chart}>
      <div ref={columnsBox} aria-hidden className={styles.columns}>
        {columns.map(({ key, lines, text, percent, isPeak, tip }) => (
          <div
            key={key}
            ref={key === latestKey ? latest : undefined}
            title={tip}
            className={classNames(styles.column, isPeak && styles.peak)}
          >
            <div className={styles.plot}>
              <span className={styles.text}>{text}</span>
              <span className={styles.bar} style={{ height: `${percent}%` }} />
            </div>
            {lines.map((line) => (
              <span key={line} className={styles.line}>
                {line}
              </span>
            ))}
          </div>
        ))}
      </div>
      <ChartTable
        label={label}
        rows={columns.map(({ lines, text, tip }) => ({
          name: lines.join(" "),
          texts: [tip ?? text],
        }))}
      />
    </div>
  );
}
