import { FilterChip } from "#app/widgets/FilterChip";
import type { OpenOrder } from "#core/db/records/salon";
import styles from "./CounterOrderChips.module.css";
import { orderDisplayLabel } from "./orders/openOrderRules";

interface CounterOrderChipsProps {
  orders: readonly OpenOrder[];
  onOpen: (order: OpenOrder) => void;
}

/** The open accounts that no table shows. */
export function CounterOrderChips({ orders, onOpen }: CounterOrderChipsProps) {
  if (orders.length === 0) return null;
  return (
    <fieldset aria-label="Pedidos de mostrador abiertos" className={styles.chips}>
      <span className={styles.caption}>Mostrador</span>
      {orders.map((order) => (
        <FilterChip
          key={order.id}
          label={orderDisplayLabel(order)}
          isActive={false}
          onClick={() => onOpen(order)}
        />
      ))}
    </fieldset>
  );
}
