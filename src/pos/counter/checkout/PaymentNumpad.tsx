import { Delete } from "lucide-react";
import { Keypad, KeypadKey } from "#app/widgets/Keypad";
import styles from "./PaymentNumpad.module.css";

interface PaymentNumpadProps {
  onNumpadPress: (key: string) => void;
  onQuickAdd: (amount: number) => void;
}

const rows = [
  { digits: ["1", "2", "3"], quickAmount: 10 },
  { digits: ["4", "5", "6"], quickAmount: 20 },
  { digits: ["7", "8", "9"], quickAmount: 50 },
];

export function PaymentNumpad({ onNumpadPress, onQuickAdd }: PaymentNumpadProps) {
  const key = (face: string) => (
    <KeypadKey key={face} onPress={() => onNumpadPress(face)}>
      {face}
    </KeypadKey>
  );
  return (
    <div className={styles.keys}>
      <Keypad label="Monto" surface="ground">
        {rows.map(({ digits, quickAmount }) => [
          ...digits.map(key),
          <KeypadKey key={quickAmount} isFunction onPress={() => onQuickAdd(quickAmount)}>
            +{quickAmount}
          </KeypadKey>,
        ])}
        <KeypadKey isFunction title="Monto exacto faltante" onPress={() => onNumpadPress("EXACT")}>
          Exacto
        </KeypadKey>
        {key("0")}
        {key(".")}
        <KeypadKey label="Borrar dígito" onPress={() => onNumpadPress("BACK")}>
          <Delete size={24} />
        </KeypadKey>
      </Keypad>
    </div>
  );
}
