import { Minus, Plus, X } from "lucide-react";
import { useState } from "react";
import { FieldHeading } from "#app/widgets/Field";
import { FilterChip } from "#app/widgets/FilterChip";
import { IconButton } from "#app/widgets/IconButton";
import { ProductPicture } from "#catalog/catalogScreen/ProductPicture";
import { moneyText } from "#core/db/money/soles";
import type { Product } from "#core/db/records/product";
import type { ProductsById } from "#stock/comboStockRules";
import { ComboProductChooser } from "./ComboProductChooser";
import styles from "./ComboSlotPicker.module.css";
import {
  type ComboForm,
  filledSlots,
  slotCounts,
  withSlot,
  withSlotCount,
  withSlotQuantity,
} from "./comboFormRules";

interface ComboSlotPickerProps {
  form: ComboForm;
  productsById: ProductsById;
  onChange: (slots: ComboForm["slots"]) => void;
  /** Another dialog has opened above the form, or is closed again. */
  onChoosing: (isChoosing: boolean) => void;
}

/** The products of the combo, one below the other. */
export function ComboSlotPicker(props: ComboSlotPickerProps) {
  const { form, productsById, onChange, onChoosing } = props;
  const { slots } = form;
  const [openSlot, setOpenSlot] = useState<number | null>(null);

  function choose(index: number | null) {
    setOpenSlot(index);
    onChoosing(index !== null);
  }

  return (
    <div className={styles.picker}>
      <FieldHeading title="Productos del combo">
        <div className={styles.counts}>
          {slotCounts.map((count) => (
            <FilterChip
              key={count}
              label={String(count)}
              isActive={slots.length === count}
              onClick={() => onChange(withSlotCount(form, count))}
            />
          ))}
        </div>
      </FieldHeading>
      <ul className={styles.slots}>
        {slots.map((slot, index) => {
          const product = slot ? productsById.get(slot.productId) : undefined;
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: a slot is its place, whatever it holds
            <li key={index} className={styles.slot}>
              {slot && product ? (
                <FilledSlot
                  product={product}
                  quantity={slot.quantity}
                  onChoose={() => choose(index)}
                  onStep={(step) => onChange(withSlotQuantity(form, index, slot.quantity + step))}
                  onRemove={() => onChange(withSlot(form, index, null))}
                />
              ) : (
                <button type="button" className={styles.empty} onClick={() => choose(index)}>
                  {`Producto ${index + 1}`}
                </button>
              )}
            </li>
          );
        })}
      </ul>
      {openSlot !== null && (
        <ComboProductChooser
          products={[...productsById.values()]}
          takenIds={filledSlots({ slots: withSlot(form, openSlot, null) }).map(
            ({ productId }) => productId,
          )}
          onChoose={(productId) => {
            const quantity = slots[openSlot]?.quantity ?? 1;
            onChange(withSlot(form, openSlot, { productId, quantity }));
            choose(null);
          }}
          onClose={() => choose(null)}
        />
      )}
    </div>
  );
}

interface FilledSlotProps {
  product: Product;
  quantity: number;
  onChoose: () => void;
  onStep: (step: 1 | -1) => void;
  onRemove: () => void;
}

const FilledSlot = ({ product, quantity, onChoose, onStep, onRemove }: FilledSlotProps) => (
  <>
    <button type="button" className={styles.product} onClick={onChoose}>
      <ProductPicture product={product} />
      <span className={styles.texts}>
        <strong>{product.name}</strong>
        <span>
          {moneyText(product.price)} · Stock {product.currentStock}
        </span>
      </span>
    </button>
    <span className={styles.stepper}>
      <IconButton icon={Minus} label="Menos" onClick={() => onStep(-1)} />
      <strong>{quantity}</strong>
      <IconButton icon={Plus} label="Mas" onClick={() => onStep(1)} />
    </span>
    <IconButton icon={X} label={`Quitar ${product.name}`} onClick={onRemove} />
  </>
);
