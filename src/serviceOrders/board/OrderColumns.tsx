import type { IsoTime } from "#core/db/records/ids";
import type { ServiceOrder, ServiceOrderId } from "#core/db/records/serviceOrder";
import { boardColumnOfStatus, serviceOrderBoardStatuses } from "../lists/serviceListRules";
import type { ServiceSettings } from "../orders/serviceSettingsRules";
import { serviceStatusLabel } from "../orders/serviceStatusRules";
import styles from "./OrderColumns.module.css";
import { ServiceOrderCard } from "./ServiceOrderCard";

export interface OrderCardsProps {
  orders: readonly ServiceOrder[];
  now: IsoTime;
  settings: ServiceSettings;
  onOpen: (orderId: ServiceOrderId) => void;
}

/** One column for each stage of a repair, also while nothing is there. */
export const OrderColumns = ({ orders, now, settings, onOpen }: OrderCardsProps) => (
  <div className={styles.columns}>
    {serviceOrderBoardStatuses.map((column) => {
      const found = orders.filter(({ status }) => boardColumnOfStatus(status) === column);
      return (
        <section key={column} aria-label={serviceStatusLabel(column)} className={styles.column}>
          <h2 className={styles.title}>
            {serviceStatusLabel(column)} <span>{found.length}</span>
          </h2>
          <ul className={styles.cards}>
            {found.map((order) => (
              <li key={order.id}>
                <ServiceOrderCard
                  order={order}
                  now={now}
                  settings={settings}
                  showsStatus={false}
                  onOpen={() => onOpen(order.id)}
                />
              </li>
            ))}
          </ul>
        </section>
      );
    })}
  </div>
);
