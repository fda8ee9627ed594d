/*
 * Shows one product's book stock, its count and the difference, and takes a new count either in
 * packages or on the keypad. Each change goes to `count` at once, and the sheet then reads the
 * result back from `item`, so closing it without the button keeps what was entered. The only state
 * held here is the raw keypad text. Reason and notes are asked for only while the difference is
 * not zero.
 */
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { BottomSheet } from "#app/widgets/BottomSheet";
import { keepFieldsAbove } from "#app/widgets/fieldInSight";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { TextField } from "#app/widgets/TextField";
import { largestPackaging } from "#catalog/packagingRules";
import { type CountItem, isFractionalCount, readCount, shownCount } from "../countRules";
import {
  countText,
  differenceText,
  differenceTone,
  plainQuantity,
  unitText,
} from "../countTextRules";
import type { RunningCount } from "../runningCount";
import styles from "./CountEntrySheet.module.css";
import { CountKeypad } from "./CountKeypad";
import { CountReasonSelect } from "./CountReasonSelect";
import { PackagingCountInput } from "./PackagingCountInput";

interface CountEntrySheetProps {
  /**
   * Has to be passed in again after each call on `count`: the shown number, the difference and the
   * reason fields all derive from it.
   */
  item: CountItem;
  count: RunningCount;
  onClose: () => void;
}

/** Counts one product on a phone. */
export function CountEntrySheet({ item, count, onClose }: CountEntrySheetProps) {
  const { product, difference } = item;
  /** Starts empty: the first digit begins a new number. */
  const [typed, setTyped] = useState<string | null>(null);
  const packaging = largestPackaging(product);
  const shown = shownCount(item);
  const unit = unitText(product.unit);
  // Raw text wins once a key was pressed, so a half-typed "1." stays visible. With 15 on show,
  // pressing 3 gives "3" and not "153", because the keypad gets an empty text until then. With
  // packages `typed` stays null and this follows the item.
  const text = typed ?? countText(shown);
  const name = `Conteo de ${product.name}`;

  // Closing with the button and no entry means agreement with the books: a stock of 5 is
  // confirmed, one of -2 just closes uncounted.
  function finish() {
    // The number was right already. Below zero it never is.
    if (!item.entry && product.currentStock >= 0) count.confirm(product);
    onClose();
  }

  return (
    <BottomSheet isOpen label={name} onClose={onClose}>
      <div className={styles.sheet}>
        <header>
          <h2>{product.name}</h2>
          <p>
            En sistema: {plainQuantity(item.systemStock)} {unit}
          </p>
        </header>
        <div className={styles.count}>
          <span>Conteo físico</span>
          <strong>
            {text || "0"} {unit}
          </strong>
          <StatusBadge variant={differenceTone(item)}>
            {difference !== 0 && "Diferencia "}
            {differenceText(item)}
          </StatusBadge>
        </div>
        {packaging ? (
          <PackagingCountInput
            label={name}
            packaging={packaging}
            count={shown}
            onChange={(next) => count.enter(product, next)}
          />
        ) : (
          <CountKeypad
            text={typed ?? ""}
            decimals={isFractionalCount(product) ? 2 : 0}
            onChange={(next) => {
              setTyped(next);
              // The parsed value goes to the count while the text itself stays in `typed`, as a
              // number could not hold a trailing point.
              count.enter(product, readCount(next));
            }}
          />
        )}
        {difference !== 0 && (
          <>
            <CountReasonSelect
              label="Motivo *"
              placeholder="Selecciona motivo"
              reason={item.reason}
              onChange={(reason) => count.explain(product.id, { reason })}
            />
            <TextField
              label="Notas"
              placeholder="Detalles u observaciones"
              value={item.notes ?? ""}
              onChange={(notes) => count.explain(product.id, { notes })}
            />
          </>
        )}
        <footer ref={keepFieldsAbove} className={styles.footer}>
          <ActionButton label="Listo" size="lg" onClick={finish} />
        </footer>
      </div>
    </BottomSheet>
  );
}
