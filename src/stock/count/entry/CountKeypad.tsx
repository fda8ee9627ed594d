import { Delete } from "lucide-react";
import { triggerHaptic } from "#app/host/nativeHost";
import { KeypadKey } from "#app/widgets/Keypad";
import styles from "./CountKeypad.module.css";
import { eraseKey, nextKeypadText } from "./keypadRules";

interface CountKeypadProps {
  text: string;
  /** How many are allowed; none takes the point away. */
  decimals: number;
  onChange: (text: string) => void;
}

/** Digits under the thumb: the phone's own keyboard would cover half of the sheet. */
export function CountKeypad({ text, decimals, onChange }: CountKeypadProps) {
  const key = (name: string, label?: string) => (
    <KeypadKey
      key={name}
      label={label}
      onPress={() => {
        triggerHaptic();
        onChange(nextKeypadText(text, name, decimals));
      }}
    >
      {name === eraseKey ? <Delete size={24} /> : name}
    </KeypadKey>
  );
  return (
    <fieldset aria-label="Teclado numerico" className={styles.keypad}>
      {[..."123456789"].map((digit) => key(digit))}
      {decimals > 0 ? key(".", "Punto decimal") : <span />}
      {key("0")}
      {key(eraseKey, eraseKey)}
    </fieldset>
  );
}
