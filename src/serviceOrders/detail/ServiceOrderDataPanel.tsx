/*
 * Lists the facts of an order, with the ids of the people who received and delivered it turned
 * into names.
 */
import { SectionCard } from "#app/widgets/SectionCard";
import { orderFacts } from "./orderFactRules";
import styles from "./ServiceOrderDataPanel.module.css";
import { usePersonNames } from "./usePersonNames";
import type { ServiceOrderDetailData } from "./useServiceOrderDetail";

export function ServiceOrderDataPanel({ detail }: { detail: ServiceOrderDetailData }) {
  const { order, originNumber, events } = detail;
  const nameOf = usePersonNames(detail);
  // Matching the time as well as the status picks the event of the delivery stored on the order;
  // without one, deliveredBy stays undefined.
  const delivery = events.find(
    ({ payload, at }) => payload.to === "ENTREGADO" && at === order.deliveredAt,
  );
  const names = {
    originNumber,
    receivedBy: nameOf(order.receivedBy),
    deliveredBy: delivery && nameOf(delivery.actorId),
  };
  return (
    <SectionCard title="Datos de la orden">
      <dl className={styles.facts}>
        {orderFacts(order, names).map(({ label, value }) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
    </SectionCard>
  );
}
