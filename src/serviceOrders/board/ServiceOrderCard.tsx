import type { IsoTime } from "#core/db/records/ids";
import type { ServiceOrder } from "#core/db/records/serviceOrder";
import { promiseText } from "../orders/serviceDateRules";
import { describeServiceDevice } from "../orders/serviceOrderRules";
import type { ServiceSettings } from "../orders/serviceSettingsRules";
import { OrderBadges, OrderStatusBadge } from "./OrderBadges";
import styles from "./ServiceOrderCard.module.css";

interface ServiceOrderCardProps {
  order: ServiceOrder;
  now: IsoTime;
  settings: ServiceSettings;
  /** Where no column tells it. */
  showsStatus: boolean;
  onOpen: () => void;
}

export function ServiceOrderCard(props: ServiceOrderCardProps) {
  const { order, now, settings, showsStatus, onOpen } = props;
  const { number, status, device, customerName, reportedFault, promisedAt } = order;
  return (
    <button type="button" className={styles.card} onClick={onOpen}>
      <span className={styles.head}>
        <span className={styles.number}>{number}</span>
        {showsStatus && <OrderStatusBadge status={status} />}
      </span>
      <strong className={styles.device}>{describeServiceDevice(device)}</strong>
      <span className={styles.customer}>{customerName}</span>
      <span className={styles.fault}>{reportedFault}</span>
      {promisedAt && <span>Entrega: {promiseText(promisedAt)}</span>}
      <span className={styles.badges}>
        <OrderBadges order={order} now={now} settings={settings} />
      </span>
    </button>
  );
}
