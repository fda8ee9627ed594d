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
  /** Left out where the table is narrow, or narrower than at a till: what it says stands in the opened record too. */
  readonly isWideOnly?: boolean | "TILL" | undefined;
}

interface ListedRecords<Item> {
  /** What is listed, as in "Comprobantes". */
  label: string;
  items: readonly Item[];
  keyOf: (item: Item) => string;
  /** What a press on the row does, and on the button that its first column becomes for the keyboard. */
  onOpen?: ((item: Item) => void) | undefined;
  /** For what doesn't count any more, as a cancelled sale. */
  isFaded?: ((item: Item) => boolean) | undefined;
  /** The search and the filters behind the items: when they change, a long list starts at its top again. */
  listKey?: string | undefined;
  footer?: ReactNode;
}

interface PhoneRecordListProps<Item> extends ListedRecords<Item> {
  phoneRow: (item: Item) => PhoneRecord;
}

interface RecordTableProps<Item> extends ListedRecords<Item> {
  /** The first one holds what identifies the record. */
  columns: readonly Column<Item>[];
  /** What the button that opens a record is called where it isn't by its content. */
  openLabel?: ((item: Item) => string) | undefined;
  /** Lets people choose several of the records, to do something with all of them. */
  choice?: RecordChoice<Item> | undefined;
  /** For rows that the others are read by, as the balance at the start of a month. */
  isStrong?: ((item: Item) => boolean) | undefined;
}

interface RecordChoice<Item> {
  readonly isChosen: (item: Item) => boolean;
  /** What the check box of a record is called. */
  readonly label: (item: Item) => string;
  readonly onChange: (items: readonly Item[], isChosen: boolean) => void;
}

interface RecordListProps<Item> extends PhoneRecordListProps<Item>, RecordTableProps<Item> {
  /** Takes the place of a list without items. */
  empty?: ReactNode;
}

/** A list of records, however long: a table, and rows to press on a phone. */
export function RecordList<Item>(props: RecordListProps<Item>) {
  const { formFactor } = useFormFactor();
  if (props.items.length === 0 && props.empty) return props.empty;
  return formFactor === "PHONE" ? <PhoneRecordList {...props} /> : <RecordTable {...props} />;
}

/** For screens that only phones have. */
export function PhoneRecordList<Item>(props: PhoneRecordListProps<Item>) {
  const { label, items, keyOf, phoneRow, onOpen, isFaded, listKey = "", footer } = props;
  const { visibleItems, end } = useLongList(items, listKey, "li");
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
      {footer && <footer className={styles.footer}>{footer}</footer>}
    </div>
  );
}

/** For screens that phones have in another form. */
export function RecordTable<Item>(props: RecordTableProps<Item>) {
  const { label, items, keyOf, columns, onOpen, openLabel, isFaded, isStrong } = props;
  const { choice, footer } = props;
  const { visibleItems, end } = useLongList(items, props.listKey ?? "", "tr");

  function openUnlessUsed(item: Item, { target }: MouseEvent) {
    const isUsed = target instanceof Element && target.closest(controls);
    if (!isUsed) onOpen?.(item);
  }

  return (
    <SectionCard noPadding>
      <DataTable label={label}>
        <thead>
          <tr>
            {choice && (
              <th scope="col" className={styles.choice}>
                <CheckBox
                  label="Elegir todos los que se ven"
                  checked={items.length > 0 && items.every(choice.isChosen)}
                  onChange={(isChosen) => choice.onChange(items, isChosen)}
                />
              </th>
            )}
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
          {visibleItems.map((item) => (
            <tr
              key={keyOf(item)}
              className={classNames(
                onOpen && styles.pressable,
                isFaded?.(item) && styles.faded,
                isStrong?.(item) && styles.strong,
              )}
              onClick={onOpen && ((event) => openUnlessUsed(item, event))}
            >
              {choice && (
                <td className={styles.choice}>
                  <CheckBox
                    label={choice.label(item)}
                    checked={choice.isChosen(item)}
                    onChange={(isChosen) => choice.onChange([item], isChosen)}
                  />
                </td>
              )}
              {columns.map((column, index) => (
                <td
                  key={column.title}
                  className={classNames(cellStyle(column), index === 0 && styles.identity)}
                >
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
          {end}
        </tbody>
      </DataTable>
      {footer && <footer className={styles.footer}>{footer}</footer>}
    </SectionCard>
  );
}

interface CheckBoxProps {
  label: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
}

/** Named only for those who can't see its place. */
const CheckBox = ({ label, checked, onChange }: CheckBoxProps) => (
  <label className={styles.checkBox}>
    <input
      type="checkbox"
      aria-label={label}
      checked={checked}
      onChange={(event) => onChange(event.target.checked)}
    />
  </label>
);

/** What does something else than opening the row that it stands in. */
const controls = "a, button, input, label, select, textarea, [popover]";

const cellStyle = ({ isNumeric, isWideOnly }: Column<never>) =>
  classNames(
    isNumeric && tableStyles.numericCell,
    isWideOnly && (isWideOnly === "TILL" ? styles.tillOnly : styles.wideOnly),
  );

/** The content of a cell with a soft line under the first one; bold where it identifies the record. */
export function CellLines(props: { title: ReactNode; detail: ReactNode; isBold?: boolean }) {
  return (
    <>
      <span className={classNames(styles.line, props.isBold && styles.bold)}>{props.title}</span>
      <span className={classNames(styles.line, styles.detail)}>{props.detail}</span>
    </>
  );
}

/** Stands in for the columns that a narrow table leaves out. */
export const NarrowLine = ({ children }: { children: ReactNode }) => (
  <span className={classNames(styles.line, styles.detail, styles.narrowOnly)}>{children}</span>
);
