import { useLongList } from "#app/widgets/useLongList";
import type { OrderCardsProps } from "./OrderColumns";
import styles from "./OrderGrid.module.css";
import { ServiceOrderCard } from "./ServiceOrderCard";

/** Orders one after the other; each says how far it is. */
export function OrderGrid(props: OrderCardsProps & { listKey: string }) {
  const { orders, listKey, now, settings, onOpen } = props;
  const { visibleItems, end } = useLongList(orders, listKey);
  return (
    <ul aria-label="Órdenes" className={styles.grid}>
      {visibleItems.map((order) => (
        <li key={order.id}>
          <ServiceOrderCard
            order={order}
            now={now}
            settings={settings}
            showsStatus
            onOpen={() => onOpen(order.id)}
          />
        </li>
      ))}
      {end}
    </ul>
  );
}
