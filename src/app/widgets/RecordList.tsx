import { Fragment, type ReactNode } from "react";
import { DataTable, tableStyles } from "./DataTable";
import { useFormFactor } from "./formFactor";
import { PhoneListGroup } from "./PhoneList";
import styles from "./RecordList.module.css";
import { SectionCard } from "./SectionCard";

export interface Column<Item> {
  readonly title: string;
  readonly cell: (item: Item) => ReactNode;
  /** Amounts and quantities: to the right, digits below digits. */
  readonly isNumeric?: boolean | undefined;
  /** For the column with the buttons of the row: its title is only read out. */
  readonly isTitleHidden?: boolean | undefined;
}

interface RecordListProps<Item> {
  /** What is listed, as in "Comprobantes". */
  label: string;
  items: readonly Item[];
  keyOf: (item: Item) => string;
  columns: readonly Column<Item>[];
  /** The same record on a phone: one `PhoneListRow`. */
  phoneRow: (item: Item) => ReactNode;
}

/** A list of records: a table, and rows to press on a phone. */
export function RecordList<Item>(props: RecordListProps<Item>) {
  const { label, items, keyOf, columns, phoneRow } = props;
  const { formFactor } = useFormFactor();

  if (formFactor === "PHONE") {
    return (
      <PhoneListGroup label={label}>
        {items.map((item) => (
          <Fragment key={keyOf(item)}>{phoneRow(item)}</Fragment>
        ))}
      </PhoneListGroup>
    );
  }

  return (
    <SectionCard noPadding>
      <DataTable label={label}>
        <thead>
          <tr>
            {columns.map((column) => (
              <th key={column.title} className={numeric(column)}>
                <span className={column.isTitleHidden ? "visually-hidden" : undefined}>
                  {column.title}
                </span>
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {items.map((item) => (
            <tr key={keyOf(item)}>
              {columns.map((column) => (
                <td key={column.title} className={numeric(column)}>
                  {column.cell(item)}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </DataTable>
    </SectionCard>
  );
}

const numeric = (column: { isNumeric?: boolean | undefined }) =>
  column.isNumeric ? tableStyles.numericCell : undefined;

/** The content of a cell with a soft line under the first one; bold where it identifies the record. */
export function CellLines(props: { title: ReactNode; detail: ReactNode; isBold?: boolean }) {
  return (
    <>
      <div className={props.isBold ? styles.bold : undefined}>{props.title}</div>
      <div className={styles.detail}>{props.detail}</div>
    </>
  );
}
