import { classNames } from "./classNames";
import styles from "./ShareBar.module.css";

export type ChartColour = "brand" | "danger" | "info" | "ink" | "sun" | "violet" | "warning";

interface ShareBarProps {
  /** How much of the bar is filled. */
  percent: number;
  colour?: ChartColour | undefined;
}

/** A share as a bar. It says nothing by itself: the share stands beside it as text. */
export function ShareBar({ percent, colour = "brand" }: ShareBarProps) {
  return (
    <span aria-hidden className={styles.track}>
      <span className={classNames(styles.fill, styles[colour])} style={{ width: `${percent}%` }} />
    </span>
  );
}
