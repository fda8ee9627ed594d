import { Minus, Plus, X } from "lucide-react";
import { FieldNote } from "#app/widgets/Field";
import { IconButton } from "#app/widgets/IconButton";
import { NumberField } from "#app/widgets/TextField";
import { parseNumberOrZero } from "#core/db/money/numbers";
import type { Product } from "#core/db/records/product";
import { ComboItemPicker } from "./ComboItemPicker";
import styles from "./ComboPartsEditor.module.css";
import {
  addComboPart,
  type ComboPartRow,
  menuComboMaxParts,
  menuComboMinParts,
  stepPart,
} from "./menuComboRules";

interface ComboPartsEditorProps {
  parts: readonly ComboPartRow[];
  /** What can be chosen. */
  items: readonly Product[];
  onChange: (parts: readonly ComboPartRow[]) => void;
}

/** What a combo consists of. */
export function ComboPartsEditor({ parts, items, onChange }: ComboPartsEditorProps) {
  const isFull = parts.length >= menuComboMaxParts;
  return (
    <section aria-label="Qué lleva" className={styles.editor}>
      <strong>Qué lleva</strong>
      {parts.length === 0 ? (
        <p>{`Elige al menos ${menuComboMinParts} platos o productos.`}</p>
      ) : (
        <ul aria-label="El combo lleva">
          {parts.map(({ productId, quantity }) => {
            const name =
              items.find(({ id }) => id === productId)?.name ?? "Producto que ya no existe";
            const step = (by: number) => onChange(stepPart(parts, productId, by));
            return (
              <li key={productId}>
                <span>{name}</span>
                <IconButton
                  icon={Minus}
                  label={`Restar uno de ${name}`}
                  disabled={parseNumberOrZero(quantity) <= 1}
                  onClick={() => step(-1)}
                />
                <NumberField
                  label={`Cantidad de ${name}`}
                  isLabelHidden
                  inputMode="numeric"
                  value={quantity}
                  onChange={(typed) =>
                    onChange(
                      parts.map((part) =>
                        part.productId === productId ? { ...part, quantity: typed } : part,
                      ),
                    )
                  }
                />
                <IconButton icon={Plus} label={`Sumar uno de ${name}`} onClick={() => step(1)} />
                <IconButton
                  icon={X}
                  label={`Quitar ${name}`}
                  onClick={() => onChange(parts.filter((part) => part.productId !== productId))}
                />
              </li>
            );
          })}
        </ul>
      )}
      {isFull && (
        <FieldNote
          hint={`Un combo lleva hasta ${menuComboMaxParts} platos o productos distintos.`}
        />
      )}
      <ComboItemPicker
        items={items}
        parts={parts}
        isFull={isFull}
        onAdd={(productId) => onChange(addComboPart(parts, productId))}
      />
    </section>
  );
}
