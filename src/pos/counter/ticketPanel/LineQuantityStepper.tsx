/*
 * Shows the quantity of one ticket line between a minus and a plus button. It holds no state: each
 * press reports a step, and the number changes only when the parent passes a new quantity.
 */
import { Minus, Plus } from "lucide-react";
import { IconButton } from "#app/widgets/IconButton";
import styles from "./LineQuantityStepper.module.css";

interface LineQuantityStepperProps {
  productName: string;
  quantity: number;
  canStepUp: boolean;
  /**
   * Gets the change by one unit, not the resulting quantity. Minus is disabled at 1, so a line
   * can't reach 0 from here.
   */
  onStep: (step: 1 | -1) => void;
}

export function LineQuantityStepper(props: LineQuantityStepperProps) {
  const { productName, quantity, canStepUp, onStep } = props;
  return (
    <div className={styles.stepper}>
      <IconButton
        icon={Minus}
        label={`Quitar una unidad de ${productName}`}
        className={styles.step}
        disabled={quantity <= 1}
        onClick={() => onStep(-1)}
      />
      <span className={styles.quantity}>{quantity}</span>
      <IconButton
        icon={Plus}
        label={`Agregar una unidad de ${productName}`}
        className={styles.step}
        disabled={!canStepUp}
        onClick={() => onStep(1)}
      />
    </div>
  );
}
