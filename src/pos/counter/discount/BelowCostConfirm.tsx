import { TrendingDown } from "lucide-react";
import { useId } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { ModalShell } from "#app/widgets/ModalShell";
import { moneyText } from "#core/db/money/soles";
import styles from "./BelowCostConfirm.module.css";
import type { DiscountRow } from "./ticketDiscountRules";

interface BelowCostConfirmProps {
  rows: readonly DiscountRow[];
  onAccept: () => void;
  onClose: () => void;
}

/** Asked before the shop gives money away. */
export function BelowCostConfirm({ rows, onAccept, onClose }: BelowCostConfirmProps) {
  return (
    <ModalShell
      id={useId()}
      title="Vendes por debajo del costo"
      icon={TrendingDown}
      onClose={onClose}
      footer={
        <>
          <ActionButton
            label="No, revisar"
            variant="secondary"
            data-starts-focused
            onClick={onClose}
          />
          <ActionButton label="Sí, aceptar" variant="danger" onClick={onAccept} />
        </>
      }
    >
      <p>Con este descuento pierdes dinero en:</p>
      <ul className={styles.losses}>
        {rows.map(({ key, line, loss }) => (
          <li key={key}>
            {line.product.name}
            <strong>- {moneyText(loss)}</strong>
          </li>
        ))}
      </ul>
      <p>¿Aceptas aplicar el descuento?</p>
    </ModalShell>
  );
}
