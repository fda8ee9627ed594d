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
}: {
  label: string;
  columns: readonly ChartColumn[];
}) {
  return (
    <div className={styles.chart}>
      <div aria-hidden className={styles.columns}>
        {columns.map(({ key, lines, text, percent, isPeak, tip }) => (
          <div key={key} title={tip} className={classNames(styles.column, isPeak && styles.peak)}>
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
