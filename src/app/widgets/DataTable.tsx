import type { ReactNode } from "react";
import styles from "./DataTable.module.css";

/** A table whose rows are given as they are; the styles below are already on its cells. */
export function DataTable(props: { label?: string | undefined; children: ReactNode }) {
  return (
    <div className={styles.scroller}>
      <table aria-label={props.label} className={styles.table}>
        {props.children}
      </table>
    </div>
  );
}

/** For tables outside `DataTable`, and for the cells with amounts, codes and dates inside it. */
export const tableStyles = {
  headerRow: styles.headerRow,
  headerCell: styles.headerCell,
  bodyCell: styles.bodyCell,
  rowHover: styles.rowHover,
  numericCell: styles.numericCell,
} as const;
