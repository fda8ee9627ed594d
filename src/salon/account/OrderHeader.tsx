import { UserRound } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { ActionMenu, type MenuItem } from "#app/widgets/ActionMenu";
import { FilterChip } from "#app/widgets/FilterChip";
import { StatusBadge, type StatusVariant } from "#app/widgets/StatusBadge";
import type { OpenOrder } from "#core/db/records/salon";
import { shortWaiterName } from "../floor/tableViewRules";
import styles from "./AccountPane.module.css";

interface OrderHeaderProps {
  label: string;
  order: OpenOrder | null;
  /** What is owed was paid before. */
  wasSaleVoided: boolean;
  waiterName: string | undefined;
  /** Missing for whoever may not hand the account to somebody else. */
  onChangeWaiter: (() => void) | undefined;
  /** Says whether a counter order leaves the house; missing where nobody can change it. */
  onMarkTakeaway: ((isTakeaway: boolean) => void) | undefined;
  /** The rarer things that can be done with the account. */
  options: readonly MenuItem[];
}

export function OrderHeader(props: OrderHeaderProps) {
  const { label, order, waiterName, onChangeWaiter, onMarkTakeaway, options } = props;
  const isTakeaway = order?.type === "TAKEAWAY";
  const state = order && stateOf(order, props.wasSaleVoided);
  const waiter = waiterName && `Mozo ${shortWaiterName(waiterName)}`;
  return (
    <header className={styles.header}>
      <div className={styles.heading}>
        <h2>{label}</h2>
        {state && <StatusBadge variant={state.variant}>{state.text}</StatusBadge>}
      </div>
      <div className={styles.tools}>
        {onMarkTakeaway && (
          <FilterChip
            label="Para llevar"
            isActive={isTakeaway}
            onClick={() => onMarkTakeaway(!isTakeaway)}
          />
        )}
        {waiter && onChangeWaiter ? (
          <ActionButton
            label={waiter}
            aria-label={`${waiter}, cambiar mozo`}
            icon={UserRound}
            variant="secondary"
            size="sm"
            onClick={onChangeWaiter}
          />
        ) : (
          waiter && <span className={styles.waiter}>{waiter}</span>
        )}
        {options.length > 0 && <ActionMenu label="Más opciones de la cuenta" items={options} />}
      </div>
    </header>
  );
}

/** What is to be known of the account besides that it is open. */
function stateOf(
  order: OpenOrder,
  wasSaleVoided: boolean,
): { text: string; variant: StatusVariant } | null {
  switch (order.status) {
    case "BILL_REQUESTED":
      return { text: "Pidió cuenta", variant: "warning" };
    case "CLOSED":
      return { text: "Cobrada", variant: "success" };
    case "VOID":
      return { text: "Anulada", variant: "neutral" };
    case "OPEN":
      return order.reopenedAt
        ? {
            text: wasSaleVoided
              ? "Reabierta: se anuló la venta"
              : "Reabierta: llegó consumo por cobrar",
            variant: "info",
          }
        : null;
  }
}
