import type { MouseEvent, ReactNode } from "react";
import { classNames } from "./classNames";
import { DataTable, tableStyles } from "./DataTable";
import { useFormFactor } from "./formFactor";
import { PhoneListGroup, PhoneListRow, type PhoneRecord } from "./PhoneList";
import styles from "./RecordList.module.css";
import { SectionCard } from "./SectionCard";
import { useLongList } from "./useLongList";

export interface Column<Item> {
  readonly title: string;
  readonly cell: (item: Item) => ReactNode;
  /** Amounts and quantities: to the right, digits below digits. */
  readonly isNumeric?: boolean | undefined;
  /** For the column with the buttons of the row: its title is only read out. */
  readonly isTitleHidden?: boolean | undefined;
  /** Left out where the table is narrow: what it says stands in the opened record too. */
  readonly isWideOnly?: boolean | undefined;
}

interface RecordListProps<Item> {
  /** What is listed, as in "Comprobantes". */
  label: string;
  items: readonly Item[];
  keyOf: (item: Item) => string;
  /** The first one holds what identifies the record. */
  columns: readonly Column<Item>[];
  /** The same record on a phone. */
  phoneRow: (item: Item) => PhoneRecord;
  /** What a press on the row does, and on the button that its first column becomes for the keyboard. */
  onOpen?: ((item: Item) => void) | undefined;
  /** What that button is called where it isn't by its content. */
  openLabel?: ((item: Item) => string) | undefined;
  /** For what doesn't count any more, as a cancelled sale. */
  isFaded?: ((item: Item) => boolean) | undefined;
  /** The search and the filters behind the items: when they change, a long list starts at its top again. */
  listKey?: string | undefined;
  /** Takes the place of a list without items. */
  empty?: ReactNode;
  footer?: ReactNode;
}

/** A list of records, however long: a table, and rows to press on a phone. */
export function RecordList<Item>(props: RecordListProps<Item>) {
  const { label, items, keyOf, phoneRow, onOpen, isFaded, listKey = "", empty } = props;
  const isPhone = useFormFactor().formFactor === "PHONE";
  const { visibleItems, end } = useLongList(items, listKey, isPhone ? "li" : "tr");
  const footer = props.footer && <footer className={styles.footer}>{props.footer}</footer>;

  if (items.length === 0 && empty) return empty;
  if (!isPhone) {
    return (
      <SectionCard noPadding>
        <RecordTable {...props} items={visibleItems} end={end} />
        {footer}
      </SectionCard>
    );
  }
  return (
    <div>
      <PhoneListGroup label={label}>
        {visibleItems.map((item) => (
          <PhoneListRow
            key={keyOf(item)}
            {...phoneRow(item)}
            isFaded={isFaded?.(item)}
            onPress={onOpen && (() => onOpen(item))}
          />
        ))}
        {end}
      </PhoneListGroup>
      {footer}
    </div>
  );
}

function RecordTable<Item>(props: RecordListProps<Item> & { end: ReactNode }) {
  const { label, items, keyOf, columns, onOpen, openLabel, isFaded } = props;

  function openUnlessUsed(item: Item, { target }: MouseEvent) {
    const isUsed = target instanceof Element && target.closest(controls);
    if (!isUsed) onOpen?.(item);
  }

  return (
    <DataTable label={label}>
      <thead>
        <tr>
          {columns.map((column) => (
            <th key={column.title} scope="col" className={cellStyle(column)}>
              <span className={column.isTitleHidden ? "visually-hidden" : undefined}>
                {column.title}
              </span>
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {items.map((item) => (
          <tr
            key={keyOf(item)}
            className={classNames(onOpen && styles.pressable, isFaded?.(item) && styles.faded)}
            onClick={onOpen && ((event) => openUnlessUsed(item, event))}
          >
            {columns.map((column, index) => (
              <td key={column.title} className={cellStyle(column)}>
                {index === 0 && onOpen ? (
                  <button
                    type="button"
                    className={styles.name}
                    aria-label={openLabel?.(item)}
                    onClick={() => onOpen(item)}
                  >
                    {column.cell(item)}
                  </button>
                ) : (
                  column.cell(item)
                )}
              </td>
            ))}
          </tr>
        ))}
        {props.end}
      </tbody>
    </DataTable>
  );
}

/** What does something else than opening the row that it stands in. */
const controls = "a, button, input, label, select, textarea, [popover]";

const cellStyle = ({ isNumeric, isWideOnly }: Column<never>) =>
  classNames(isNumeric && tableStyles.numericCell, isWideOnly && styles.wideOnly);

/** The content of a cell with a soft line under the first one; bold where it identifies the record. */
export function CellLines(props: { title: ReactNode; detail: ReactNode; isBold?: boolean }) {
  return (
    <>
      <span className={classNames(styles.line, props.isBold && styles.bold)}>{props.title}</span>
      <span className={classNames(styles.line, styles.detail)}>{props.detail}</span>
    </>
  );
}
