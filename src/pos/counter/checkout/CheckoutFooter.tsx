import { Check } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { keepFieldsAbove } from "#app/widgets/fieldInSight";
import styles from "./CheckoutFooter.module.css";

interface CheckoutFooterProps {
  onClose: () => void;
  onConfirm: () => void;
  isPaymentComplete: boolean;
  isProcessing: boolean;
}

export function CheckoutFooter(props: CheckoutFooterProps) {
  const { onClose, onConfirm, isPaymentComplete, isProcessing } = props;
  return (
    <div ref={keepFieldsAbove} className={styles.footer}>
      <ActionButton
        label="Atrás"
        variant="secondary"
        size="lg"
        className={styles.back}
        disabled={isProcessing}
        onClick={onClose}
      />
      <ActionButton
        label={isProcessing ? "Registrando..." : "Validar"}
        icon={Check}
        size="lg"
        className={styles.confirm}
        disabled={!isPaymentComplete || isProcessing}
        onClick={onConfirm}
      />
    </div>
  );
}
