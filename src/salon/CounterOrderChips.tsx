import { FilterChip } from "#app/widgets/FilterChip";
import type { OpenOrder, OpenOrderId } from "#core/db/records/salon";
import styles from "./CounterOrderChips.module.css";
import { orderDisplayLabel } from "./orders/openOrderRules";

interface CounterOrderChipsProps {
  orders: readonly OpenOrder[];
  /** Those with a dish that waits to be sent to the kitchen. */
  unsentIds: ReadonlySet<OpenOrderId>;
  onOpen: (order: OpenOrder) => void;
}

/** The open accounts that no table shows. */
export function CounterOrderChips({ orders, unsentIds, onOpen }: CounterOrderChipsProps) {
  if (orders.length === 0) return null;
  return (
    <fieldset aria-label="Pedidos de mostrador abiertos" className={styles.chips}>
      <span className={styles.caption}>Mostrador</span>
      {orders.map((order) => (
        <FilterChip
          key={order.id}
          label={`${orderDisplayLabel(order)}${unsentIds.has(order.id) ? " · Sin enviar" : ""}`}
          isActive={false}
          onClick={() => onOpen(order)}
        />
      ))}
    </fieldset>
  );
}
