/*
 * Shows a number between a minus and a plus button. It holds no state: a press reports the signed
 * step, and the number changes once the parent passes a new value.
 */
import { Minus, Plus } from "lucide-react";
import { IconButton } from "#app/widgets/IconButton";
import styles from "./Stepper.module.css";

interface StepperProps {
  label: string;
  value: number;
  min: number;
  max: number;
  step?: number | undefined;
  /** Gets the difference: two quick presses are two steps. */
  onStep: (by: number) => void;
}

/**
 * A button is disabled when a whole step would pass the limit: at 15.5 with step 1 and max 16,
 * plus is off because 16.5 is too much.
 */
export function Stepper({ label, value, min, max, step = 1, onStep }: StepperProps) {
  const name = label.toLowerCase();
  return (
    <fieldset aria-label={label} className={styles.stepper}>
      <span className={styles.label}>{label}</span>
      <IconButton
        icon={Minus}
        label={`Menos ${name}`}
        framed
        disabled={value - step < min}
        onClick={() => onStep(-step)}
      />
      <output aria-label={label} className={styles.value}>
        {value}
      </output>
      <IconButton
        icon={Plus}
        label={`Más ${name}`}
        framed
        disabled={value + step > max}
        onClick={() => onStep(step)}
      />
    </fieldset>
  );
}
