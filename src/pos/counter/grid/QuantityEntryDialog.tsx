/*
 * Asks how much of a product is wanted and hands the answer on as text. One string holds what was
 * typed; the input, the on-screen keys, the till keyboard and the quick chips all change it. The
 * parsed quantity and the amount to pay are worked out from it again at each draw, so they can't
 * drift from the field. Confirming doesn't close the dialog: the caller does that in onConfirm.
 */
import { Delete } from "lucide-react";
import { type FormEvent, useId, useRef, useState } from "react";
import { useTillKeyboard } from "#app/scanner/useTillKeyboard";
import { SubmitButton } from "#app/widgets/ActionButton";
import { FilterChip } from "#app/widgets/FilterChip";
import { KeypadKey } from "#app/widgets/Keypad";
import { ModalShell } from "#app/widgets/ModalShell";
import { unitAbbreviation, unitWord } from "#catalog/saleModeRules";
import {
  parseTypedQuantity,
  quantityPrompt,
  quickQuantities,
  typedQuantityAmount,
} from "#catalog/typedQuantityRules";
import { moneyText } from "#core/db/money/soles";
import type { Product } from "#core/db/records/product";
import styles from "./QuantityEntryDialog.module.css";
import { editQuantityText, pressQuantityKey } from "./quantityEntryRules";

interface QuantityEntryDialogProps {
  /**
   * These three fields are all it reads, so a caller needs no complete product record.
   */
  product: Pick<Product, "name" | "price" | "unit">;
  submitLabel?: string | undefined;
  /** Gets the quantity as clean text, such as 0.45. */
  onConfirm: (quantity: string) => void;
  onClose: () => void;
}

/** For what is sold by weight, volume or length. */
export function QuantityEntryDialog(props: QuantityEntryDialogProps) {
  const { product, submitLabel = "Agregar", onConfirm, onClose } = props;
  const [text, setText] = useState("");
  const id = useId();
  // Falsy as long as the text is no usable quantity; the submit button and confirm both depend on
  // it.
  const quantity = parseTypedQuantity(text);
  const { name, price, unit } = product;

  function confirm() {
    // The disabled button doesn't cover an Enter that comes through pressKey, so the quantity is
    // tested here too.
    if (quantity) onConfirm(quantity);
  }

  function pressKey(key: string) {
    // Works from the latest text, not from this draw's, so quick keys don't overwrite each other.
    // From an empty field ".", "4" and "5" give "0.", "0.4" and "0.45".
    if (key === "Enter") confirm();
    else setText((typed) => pressQuantityKey(typed, key));
  }

  const form = useRef<HTMLFormElement>(null);
  useTillKeyboard({
    within: form,
    maxDigits: 3,
    onKey: pressKey,
    // The inner function keeps the text of this draw; calling it later puts the field back to
    // that, whatever was typed since.
    remember: () => () => setText(text),
  });

  function submit(event: FormEvent) {
    // Without this the browser would send the form and load the page anew.
    event.preventDefault();
    confirm();
  }

  // The submit button is handed over as the footer, apart from the form, and reaches it only
  // through the shared id.
  return (
    <ModalShell
      id={id}
      title={quantityPrompt(unit)}
      onClose={onClose}
      footer={
        <SubmitButton
          label={submitLabel}
          size="lg"
          form={`${id}-form`}
          disabled={!quantity}
          className={styles.submit}
        />
      }
    >
      <form ref={form} id={`${id}-form`} className={styles.form} onSubmit={submit}>
        <p className={styles.product}>
          {name} · {moneyText(price)} el {unitWord(unit)}
        </p>
        <input
          type="text"
          inputMode="decimal"
          autoComplete="off"
          placeholder="0"
          aria-label="Cantidad"
          className={styles.quantity}
          value={text}
          onChange={(event) => setText(editQuantityText(text, event.target.value))}
        />
        <p role="status" className={styles.total}>
          <span>{quantity ? `${quantity} ${unitAbbreviation(unit)}` : "Total"}</span>
          <strong>{moneyText(typedQuantityAmount(price, text) ?? 0)}</strong>
        </p>
        <div className={styles.quick}>
          {quickQuantities(unit).map(({ value, label }) => (
            <FilterChip
              key={value}
              label={label}
              isActive={text === String(value)}
              onClick={() => setText(String(value))}
            />
          ))}
        </div>
        <fieldset aria-label="Teclado" className={styles.keys}>
          {["7", "8", "9", "4", "5", "6", "1", "2", "3", ".", "0"].map((key) => (
            <KeypadKey key={key} onPress={() => pressKey(key)}>
              {key}
            </KeypadKey>
          ))}
          <KeypadKey label="Borrar" onPress={() => pressKey("Backspace")}>
            <Delete size={24} />
          </KeypadKey>
        </fieldset>
      </form>
    </ModalShell>
  );
}
