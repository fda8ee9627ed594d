import { SectionCard } from "#app/widgets/SectionCard";
import { orderFacts } from "./orderFactRules";
import styles from "./ServiceOrderDataPanel.module.css";
import { usePersonNames } from "./usePersonNames";
import type { ServiceOrderDetailData } from "./useServiceOrderDetail";

export function ServiceOrderDataPanel({ detail }: { detail: ServiceOrderDetailData }) {
  const { order, originNumber } = detail;
  const receivedBy = usePersonNames(detail)(order.receivedBy);
  return (
    <SectionCard title="Datos de la orden">
      <dl className={styles.facts}>
        {orderFacts(order, { originNumber, receivedBy }).map(({ label, value }) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
    </SectionCard>
  );
}
