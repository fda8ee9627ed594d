import { type PointerEvent, useState } from "react";
import styles from "./AreaChart.module.css";
import { ChartTable } from "./ChartTable";
import { chartTicks, smoothPath } from "./chartRules";

export interface AreaPoint {
  /** Below the chart: a day, for instance. */
  readonly name: string;
  readonly value: number;
  /** What is told about it, line by line. */
  readonly texts: readonly string[];
}

interface AreaChartProps {
  label: string;
  points: readonly AreaPoint[];
  tickText: (value: number) => string;
  selectedIndex?: number | undefined;
  /** A tap or click, on the point nearest to it. Offer the same choice to the keyboard, too. */
  onPick?: ((index: number) => void) | undefined;
}

/** How a figure went up and down, as an area. */
export function AreaChart({ label, points, tickText, selectedIndex, onPick }: AreaChartProps) {
  const [pointedIndex, setPointedIndex] = useState<number>();
  const ticks = chartTicks(Math.max(0, ...points.map(({ value }) => value)));
  const top = ticks.at(-1) || 1;
  const spots = points.map(({ value }, index) => ({
    x: points.length > 1 ? (index / (points.length - 1)) * 100 : 50,
    y: 100 - (Math.max(0, value) / top) * 100,
  }));
  const line = smoothPath(spots);
  const shownIndex = pointedIndex ?? selectedIndex;
  const shown = shownIndex === undefined ? undefined : points[shownIndex];
  const spot = shownIndex === undefined ? undefined : spots[shownIndex];

  function indexAt({ currentTarget, clientX }: PointerEvent | React.MouseEvent): number {
    const { left, width } = currentTarget.getBoundingClientRect();
    const share = Math.min(1, Math.max(0, (clientX - left) / width));
    return Math.round(share * (points.length - 1));
  }

  return (
    <>
      <div aria-hidden className={styles.chart}>
        <div className={styles.ticks}>
          {ticks.map((tick) => (
            <span key={tick} style={{ bottom: `${(tick / top) * 100}%` }}>
              {tickText(tick)}
            </span>
          ))}
        </div>
        {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: the keyboard has its own list. */}
        <div
          className={styles.plot}
          onPointerMove={(event) => setPointedIndex(indexAt(event))}
          onPointerLeave={() => setPointedIndex(undefined)}
          onClick={(event) => onPick?.(indexAt(event))}
        >
          {/* biome-ignore lint/a11y/noSvgWithoutTitle: nobody hears it; the table below says it all. */}
          <svg viewBox="0 0 100 100" preserveAspectRatio="none" className={styles.drawing}>
            {ticks.map((tick) => {
              const y = 100 - (tick / top) * 100;
              return <path key={tick} d={`M0,${y}H100`} className={styles.grid} />;
            })}
            {spots.length > 0 && <path d={`${line}V100H${spots[0]?.x}Z`} className={styles.area} />}
            <path d={line} className={styles.line} />
          </svg>
          {shown && spot && (
            <>
              <span className={styles.spot} style={{ left: `${spot.x}%`, top: `${spot.y}%` }} />
              <div
                className={styles.tip}
                style={spot.x < 50 ? { left: `${spot.x}%` } : { right: `${100 - spot.x}%` }}
              >
                {shown.texts.map((text) => (
                  <span key={text}>{text}</span>
                ))}
              </div>
            </>
          )}
        </div>
        <div className={styles.names}>
          {points.map(({ name }, index) => (
            <span key={name} style={{ left: `${spots[index]?.x}%` }}>
              {name}
            </span>
          ))}
        </div>
      </div>
      <ChartTable label={label} rows={points} />
    </>
  );
}
