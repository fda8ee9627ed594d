import { serviceRegistry } from "#app/serviceRegistry";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { Sale } from "#core/db/records/sale";
import { outsidePartPaymentText } from "#serviceOrders/outsideParts/partPurchaseRules";
import styles from "./OutsidePartsSection.module.css";

/** What the shop paid for parts that a repair needed. The customer never sees it. */
export function OutsidePartsSection({ sale }: { sale: Sale }) {
  const { id, tenantId } = sale;
  const parts = useLiveQuery(
    () => serviceRegistry.servicePartPayments.listPartsBySale(tenantId, id).catch(() => []),
    [tenantId, id],
  );
  if (!parts?.length) return null;
  return (
    <section aria-label="Repuestos comprados afuera">
      <h3 className={styles.title}>Lo que costaron los repuestos (no sale en el ticket)</h3>
      <ul className={styles.parts}>
        {parts.map((part) => (
          <li key={part.id}>
            <span>{part.description}</span>
            <span>{outsidePartPaymentText(part)}</span>
          </li>
        ))}
      </ul>
    </section>
  );
}
