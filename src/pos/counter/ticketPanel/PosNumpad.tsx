/*
 * Draws the keypad of the ticket and passes on what is pressed, without keeping any number itself.
 * Digits, the point and "Backspace" all go through onPress as strings, so the parent has to build
 * the value. Two function keys choose between quantity and price, while the discount key changes
 * no mode and calls onOpenDiscount instead.
 */
import { Delete } from "lucide-react";
import { Keypad, KeypadKey } from "#app/widgets/Keypad";
import type { KeypadMode } from "../ticket/ticketRules";

interface PosNumpadProps {
  mode: KeypadMode;
  onChangeMode: (mode: KeypadMode) => void;
  canDiscount: boolean;
  /**
   * Lights the discount key. It is independent of mode, so that key can be lit together with
   * "Cant." or "Precio".
   */
  hasDiscount: boolean;
  onPress: (key: string) => void;
  onOpenDiscount: () => void;
}

export function PosNumpad(props: PosNumpadProps) {
  const { mode, onChangeMode, canDiscount, hasDiscount, onPress, onOpenDiscount } = props;
  // Makes a run of plain keys whose face is also the string sent. The digits come in runs of three
  // because a function key follows each run.
  const keys = (faces: readonly string[]) =>
    faces.map((face) => (
      <KeypadKey key={face} onPress={() => onPress(face)}>
        {face}
      </KeypadKey>
    ));
  return (
    <Keypad label="Teclado" surface="paper">
      {keys(["1", "2", "3"])}
      <KeypadKey isFunction isActive={mode === "QTY"} onPress={() => onChangeMode("QTY")}>
        Cant.
      </KeypadKey>
      {keys(["4", "5", "6"])}
      <KeypadKey
        isFunction
        isActive={hasDiscount}
        title="Aplicar descuento al ticket"
        disabled={!canDiscount}
        onPress={onOpenDiscount}
      >
        Desc.
      </KeypadKey>
      {keys(["7", "8", "9"])}
      <KeypadKey isFunction isActive={mode === "PRICE"} onPress={() => onChangeMode("PRICE")}>
        Precio
      </KeypadKey>
      {/* Shown where cashiers know it from other tills. No quantity here is negative. */}
      <KeypadKey onPress={() => {}}>+/-</KeypadKey>
      {keys(["0", "."])}
      <KeypadKey label="Borrar" onPress={() => onPress("Backspace")}>
        <Delete size={20} />
      </KeypadKey>
    </Keypad>
  );
}
