import styles from "./CountBadge.module.css";

/** How many things wait behind a button, at its corner: the button's frame has to be positioned. */
export const CountBadge = ({ count }: { count: number }) =>
  count > 0 && <span className={styles.count}>{count > 9 ? "9+" : count}</span>;
