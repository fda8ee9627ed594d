/*
 * Lists the goods whose stock is below zero in a table, or says that there are none. Two columns
 * are fixed; the third is built on each render because its warning depends on `alertDays`. When an
 * alert is due and when a cost is lacking is decided by the shared negative stock rules, and this
 * code only turns the answers into badges.
 */
import { PackageCheck } from "lucide-react";
import { EmptyState } from "#app/widgets/EmptyState";
import { type Column, RecordTable } from "#app/widgets/RecordList";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { roundTo } from "#core/db/money/numbers";
import {
  isNegativeAlertDue,
  isNegativeWithoutCost,
  type NegativeStockEntry,
} from "../negativeStockRules";
import styles from "./NegativeStockList.module.css";

interface NegativeStockListProps {
  /**
   * Handed to the table in the order given: nothing here sorts them, so the caller must put the
   * most urgent first.
   */
  entries: readonly NegativeStockEntry[];
  /** After how many days it is high time for an invoice. */
  alertDays: number;
}

/** What was sold before it came in, the most urgent first. */
export function NegativeStockList({ entries, alertDays }: NegativeStockListProps) {
  return (
    <section className={styles.section}>
      <h2>En negativo ({entries.length})</h2>
      {entries.length > 0 ? (
        <RecordTable
          label="En negativo"
          items={entries}
          keyOf={({ kind, id }) => `${kind} ${id}`}
          columns={[...columns, sinceColumn(alertDays)]}
        />
      ) : (
        <EmptyState icon={PackageCheck} title="No hay productos en negativo." />
      )}
    </section>
  );
}

/**
 * Declared below the component that spreads it, which works because it is read only on render,
 * after the module has loaded.
 */
const columns: readonly Column<NegativeStockEntry>[] = [
  {
    title: "Producto",
    cell: (entry) => (
      <div className={styles.name}>
        <strong>{entry.name}</strong>
        {entry.kind === "RAW_MATERIAL" && <StatusBadge dot={false}>Insumo</StatusBadge>}
        {isNegativeWithoutCost(entry) && <StatusBadge variant="danger">Sin costo</StatusBadge>}
      </div>
    ),
  },
  {
    title: "Stock",
    isNumeric: true,
    // Rounded to three decimals for display only, so -0.12345 kg reads as thousandths while the
    // entry keeps its full value.
    cell: ({ currentStock, unit }) => (
      <span className={styles.stock}>
        {roundTo(currentStock, 3)} {unit}
      </span>
    ),
  },
];

const sinceColumn = (alertDays: number): Column<NegativeStockEntry> => ({
  title: "En negativo",
  // Plain text until the alert is due, then the same text inside a warning: 1 day gives "1 día" or
  // "Hace 1 día sin factura".
  cell: ({ daysNegative }) => {
    const days = daysText(daysNegative);
    if (!isNegativeAlertDue(daysNegative, alertDays)) return days;
    return <StatusBadge variant="warning">Hace {days} sin factura</StatusBadge>;
  },
});

/**
 * Expects whole days: 0 and 1 have wordings of their own, and any other number gets the plural,
 * such as "3 días".
 */
function daysText(days: number): string {
  if (days === 0) return "Desde hoy";
  return days === 1 ? "1 día" : `${days} días`;
}
