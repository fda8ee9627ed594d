import {
  CircleDashed,
  Clock,
  Link2,
  ReceiptText,
  Sparkles,
  UserRound,
  Utensils,
} from "lucide-react";
import { classNames } from "#app/widgets/classNames";
import type { IconComponent } from "#app/widgets/icon";
import { formatMoney } from "#core/db/money/cents";
import type { DiningTable } from "#core/db/records/salon";
import { TableSymbol } from "../drawings/TableDrawing";
import { joinedTablesTitle } from "../tableJoinRules";
import { type FloorLook, tableSpokenLabel, tableStateText } from "../tableTextRules";
import {
  elapsedClock,
  isSlowTable,
  shortWaiterName,
  type TableStatus,
  type TableView,
} from "../tableViewRules";
import { KitchenMarks } from "./KitchenMarks";
import styles from "./TableCard.module.css";

interface TableCardProps {
  view: TableView;
  /** The table itself, and those that share its account. */
  tables: readonly DiningTable[];
  look: FloorLook;
  isSelected: boolean;
  onTap: () => void;
}

const statusIcons: Readonly<Record<TableStatus, IconComponent>> = {
  FREE: CircleDashed,
  OCCUPIED: Utensils,
  BILL_REQUESTED: ReceiptText,
  NEEDS_CLEANING: Sparkles,
};

export function TableCard({ view, tables, look, isSelected, onTap }: TableCardProps) {
  const { status, orders, openedAt, balanceCents, waiterId, join } = view;
  const waiter = waiterId && look.waiterNames.get(waiterId);
  const StatusIcon = statusIcons[status];
  return (
    <button
      type="button"
      aria-label={tableSpokenLabel(view, look)}
      aria-pressed={isSelected}
      className={classNames(styles.card, isSelected && styles.selected)}
      onClick={onTap}
    >
      <span className={styles.waiter}>
        {orders.length > 0 && waiter && (
          <>
            <UserRound size={14} />
            {shortWaiterName(waiter)}
          </>
        )}
      </span>
      <span className={styles.drawings}>
        {tables.map((table) => (
          <TableSymbol key={table.id} table={table} status={status} />
        ))}
      </span>
      {join && (
        <span className={styles.joined}>
          <Link2 size={14} />
          {joinedTablesTitle(join)}
        </span>
      )}
      <span className={classNames(styles.state, styles[status])}>
        <StatusIcon size={14} />
        {tableStateText(view)}
        <KitchenMarks view={view} />
      </span>
      <span className={styles.facts}>
        {openedAt && (
          <span className={classNames(styles.clock, isSlowTable(view, look.now) && styles.slow)}>
            <Clock size={14} />
            {elapsedClock(openedAt, look.now)}
          </span>
        )}
        {balanceCents !== undefined && <strong>{formatMoney(balanceCents)}</strong>}
      </span>
    </button>
  );
}
