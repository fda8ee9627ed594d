import { Minus, Plus } from "lucide-react";
import { useState } from "react";
import { classNames } from "#app/widgets/classNames";
import { FilterChip } from "#app/widgets/FilterChip";
import { FormDialog } from "#app/widgets/FormDialog";
import { IconButton } from "#app/widgets/IconButton";
import { Notice } from "#app/widgets/Notice";
import { TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { packagingDisplayName } from "#catalog/packagingRules";
import { type Cents, formatMoney } from "#core/db/money/cents";
import { moneyText } from "#core/db/money/soles";
import type { Packaging, Product } from "#core/db/records/product";
import {
  type DishQuestion,
  firstSelectionError,
  type ModifierSelection,
  maxNoteLength,
  modifierRuleText,
  selectedModifiers,
  toggleOption,
} from "../kitchen/modifierRules";
import styles from "./DishOptionsDialog.module.css";
import { hasQuickNote, quickDishNotes, toggleQuickNote } from "./kitchenNoteRules";
import type { ChosenProduct } from "./orderEntryRules";

interface DishOptionsDialogProps {
  accountLabel: string;
  product: Product;
  /** Empty when the dish has one size, or its size was chosen already. */
  sizes: readonly Packaging[];
  soldOutSizeIds: ReadonlySet<string>;
  groups: readonly DishQuestion[];
  canNote: boolean;
  /** What was weighed. */
  fixedQuantity?: number | undefined;
  onConfirm: (choice: Omit<ChosenProduct, "product">) => void;
  onClose: () => void;
}

const maxQuantity = 99;

/** What a kitchen must know of a dish before it goes on the account. */
export function DishOptionsDialog(props: DishOptionsDialogProps) {
  const { product, sizes, soldOutSizeIds, groups, fixedQuantity, onConfirm, onClose } = props;
  const [sizeId, setSizeId] = useState<string | null>(null);
  const [selection, setSelection] = useState<ModifierSelection>(new Map());
  const [note, setNote] = useState("");
  const [quantity, setQuantity] = useState(1);

  // The kitchen can run out of a size while the dialog is open.
  const size = sizes.find(({ id }) => id === sizeId && !soldOutSizeIds.has(id));
  const needsSize = sizes.length > 0 && !size;
  const problem = needsSize ? "Elige el tamaño." : firstSelectionError(groups, selection);
  const confirm = useAction(async () => {
    const modifiers = selectedModifiers(groups, selection);
    onConfirm({ size, modifiers, note, quantity: fixedQuantity ?? quantity });
  });

  return (
    <FormDialog
      title={product.name}
      formName={`Opciones de ${product.name}`}
      closeLabel="Cerrar las opciones"
      submitLabel={`Agregar a la cuenta · ${props.accountLabel}`}
      canSubmit={!problem}
      action={confirm}
      onClose={onClose}
      ignoresClicksBeside
      otherActions={problem && <Notice>{problem}</Notice>}
    >
      {sizes.length > 0 && (
        <fieldset>
          <legend className={styles.legend}>Tamaño</legend>
          <div className={styles.options}>
            {sizes.map((option) => (
              <OptionButton
                key={option.id}
                label={packagingDisplayName(option)}
                detail={soldOutSizeIds.has(option.id) ? "Agotado" : moneyText(option.price)}
                isChosen={option === size}
                isSoldOut={soldOutSizeIds.has(option.id)}
                onPress={() => setSizeId(option.id)}
              />
            ))}
          </div>
        </fieldset>
      )}
      {groups.map((group) => {
        const chosen = selection.get(group.id) ?? [];
        const isFull = group.max > 1 && chosen.length >= group.max;
        return (
          <fieldset key={group.id}>
            <legend className={styles.legend}>
              {group.name} <span>{modifierRuleText(group)}</span>
            </legend>
            <div className={styles.options}>
              {group.options.map(({ id, name, priceDeltaCents }) => (
                <OptionButton
                  key={id}
                  label={name}
                  detail={surchargeText(priceDeltaCents)}
                  isChosen={chosen.includes(id)}
                  disabled={isFull && !chosen.includes(id)}
                  onPress={() => setSelection((current) => toggleOption(current, group, id))}
                />
              ))}
            </div>
          </fieldset>
        );
      })}
      {props.canNote && (
        <div className={styles.note}>
          <TextField
            label="Nota para cocina"
            placeholder="Otra nota: bien cocido, sin sal..."
            maxLength={maxNoteLength}
            value={note}
            onChange={setNote}
          />
          <fieldset aria-label="Notas rápidas" className={styles.quickNotes}>
            {quickDishNotes.map((quickNote) => (
              <FilterChip
                key={quickNote}
                label={quickNote}
                isActive={hasQuickNote(note, quickNote)}
                onClick={() => setNote((current) => toggleQuickNote(current, quickNote))}
              />
            ))}
          </fieldset>
        </div>
      )}
      {fixedQuantity === undefined && (
        <fieldset aria-label="Cantidad" className={styles.quantity}>
          <span className={styles.legend}>Cantidad</span>
          <IconButton
            icon={Minus}
            label="Uno menos"
            framed
            disabled={quantity <= 1}
            onClick={() => setQuantity((current) => Math.max(1, current - 1))}
          />
          <output>{quantity}</output>
          <IconButton
            icon={Plus}
            label="Uno más"
            framed
            disabled={quantity >= maxQuantity}
            onClick={() => setQuantity((current) => Math.min(maxQuantity, current + 1))}
          />
        </fieldset>
      )}
    </FormDialog>
  );
}

function surchargeText(cents: Cents): string {
  if (cents === 0) return "";
  return `${cents < 0 ? "-" : "+"} ${formatMoney(Math.abs(cents))}`;
}

interface OptionButtonProps {
  label: string;
  detail: string;
  isChosen: boolean;
  isSoldOut?: boolean;
  disabled?: boolean;
  onPress: () => void;
}

/** Pressed again it is taken back, which a radio button can't. */
function OptionButton(props: OptionButtonProps) {
  const { label, detail, isChosen, isSoldOut = false, disabled, onPress } = props;
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      disabled={disabled || isSoldOut}
      className={styles.option}
      onClick={onPress}
    >
      <span className={classNames(isSoldOut && styles.soldOut)}>{label}</span>
      {detail && <strong>{detail}</strong>}
    </button>
  );
}
