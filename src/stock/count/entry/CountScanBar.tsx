/*
 * Offers two camera buttons that share one lookup: the continuous one adds a single reading at
 * once, the other parks the reading in `pending` until a quantity is typed. Both end in `add`,
 * which turns the quantity into units, hands them to the running count and returns the text to
 * show. A code that counts nothing here is answered with a message and changes nothing.
 */
import { type FormEvent, useMemo, useState } from "react";
import { CameraScanButton, isCameraScanAvailable } from "#app/scanner/CameraScanButton";
import type { ScanResult } from "#app/scanner/scanRules";
import { SubmitButton } from "#app/widgets/ActionButton";
import { NumberField } from "#app/widgets/TextField";
import { buildBarcodeIndex } from "#catalog/barcodeIndexRules";
import { multiplyRounded } from "#core/db/money/numbers";
import { parseQuantityInput } from "#core/db/money/soles";
import type { PhysicalInventory } from "../usePhysicalInventory";
import styles from "./CountScanBar.module.css";
import { type Reading, readForCount } from "./readingRules";

/** Counts with the camera: each reading adds, or asks how many of it there are. */
export function CountScanBar({ inventory }: { inventory: PhysicalInventory }) {
  const { products, scope, count } = inventory;
  // Built again only when the product list changes, not on each render that a scan or a message
  // causes.
  const barcodes = useMemo(() => buildBarcodeIndex(products), [products]);
  const [pending, setPending] = useState<Reading | null>(null);
  const [lastCount, setLastCount] = useState("");
  // Has to stay below the hooks, which React needs in the same order on every render.
  if (!isCameraScanAvailable()) return null;

  /** Answers what was counted, ready to be shown. */
  const add = ({ product, units }: Reading, quantity = 1) =>
    `${product.name}: ${count.read(product, multiplyRounded(quantity, units, 3))}`;

  // A string from `readForCount` is the refusal itself, so `accept` runs only for a real reading
  // and its text becomes the scanner's message.
  const answer = (code: string, accept: (reading: Reading) => string): ScanResult => {
    const reading = readForCount(barcodes, code, scope);
    return typeof reading === "string"
      ? { ok: false, message: reading }
      : { ok: true, message: accept(reading) };
  };

  // Counts nothing yet. The last result is cleared so that it isn't taken for the answer to this
  // new reading.
  function askQuantity(reading: Reading): string {
    setPending(reading);
    setLastCount("");
    return reading.product.name;
  }

  return (
    <div className={styles.bar}>
      <div className={styles.buttons}>
        <CameraScanButton
          mode="CONTINUOUS"
          label="Suma 1"
          title="Escanear para el conteo"
          onCode={(code) => answer(code, add)}
        />
        <CameraScanButton
          mode="SINGLE"
          label="Con cantidad"
          title="Escanear y escribir la cantidad"
          onCode={(code) => answer(code, askQuantity)}
        />
      </div>
      {pending && (
        <QuantityForm
          key={pending.product.id}
          reading={pending}
          onAdd={(quantity) => {
            // Two boxes of 12 go in as 2 x 12 = 24 units. The form then goes away and the result
            // takes its place.
            setLastCount(add(pending, quantity));
            setPending(null);
          }}
        />
      )}
      {lastCount && <p role="status">{lastCount}</p>}
    </div>
  );
}

interface QuantityFormProps {
  reading: Reading;
  onAdd: (quantity: number) => void;
}

function QuantityForm({ reading, onAdd }: QuantityFormProps) {
  const [text, setText] = useState("");
  const { product, units } = reading;
  // For a code worth several units the typed number means packages, so the product's own unit
  // doesn't apply to it.
  const unit = units > 1 ? undefined : product.unit;

  function submit(event: FormEvent) {
    event.preventDefault();
    const quantity = parseQuantityInput(text, unit);
    // Text that is no number, zero or a negative one adds nothing and leaves the form open.
    if (Number.isFinite(quantity) && quantity > 0) onAdd(quantity);
  }

  return (
    <form aria-label="Cantidad contada" className={styles.form} onSubmit={submit}>
      <NumberField
        label={units > 1 ? `${product.name} (x${units})` : product.name}
        autoFocus
        countedIn={unit}
        value={text}
        onChange={setText}
      />
      <SubmitButton label="Sumar" />
    </form>
  );
}
