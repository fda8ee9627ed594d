/*
 * Lets the user set how much of each selected product is sent, in packages or in units. The lines
 * belong to the parent and hold units only; the two fields of a line are views of that one number.
 * What is typed is turned into units by QuantityField, passes through DispatchLine and reaches the
 * parent as an update function that works on the current lines. A field keeps only its raw text,
 * and shows it just as long as it still stands for the quantity.
 */
import { PackageOpen, Trash2 } from "lucide-react";
import { type ComponentProps, useState } from "react";
import { EmptyState } from "#app/widgets/EmptyState";
import { FieldHeading } from "#app/widgets/Field";
import { IconButton } from "#app/widgets/IconButton";
import { NumberField } from "#app/widgets/TextField";
import { largestPackaging, splitIntoPackages } from "#catalog/packagingRules";
import { parseNumberOrZero } from "#core/db/money/numbers";
import { commaQuantityError } from "#core/db/money/soles";
import type { Product } from "#core/db/records/product";
import { quantityInput } from "#stock/count/countRules";
import { plainQuantity } from "#stock/count/countTextRules";
import type { TransferLine } from "../transferRules";
import styles from "./DispatchItemsPanel.module.css";
import {
  changeDispatchQuantity,
  type DispatchLines,
  sentQuantityError,
  withPackages,
} from "./dispatchLineRules";

interface DispatchItemsPanelProps {
  products: readonly Product[];
  lines: DispatchLines;
  onChange: (update: (current: DispatchLines) => DispatchLines) => void;
}

/** What goes along, and how much of it. */
export const DispatchItemsPanel = ({ products, lines, onChange }: DispatchItemsPanelProps) => (
  <section className={styles.panel}>
    <FieldHeading title={`3. Mercadería a Despachar (${lines.length} seleccionados)`} />
    {lines.length === 0 && (
      <EmptyState
        icon={PackageOpen}
        title="Ningún artículo seleccionado aún"
        description="Selecciona artículos del catálogo a la izquierda para agregarlos al envío."
      />
    )}
    <ul className={styles.lines}>
      {lines.map((line) => {
        const { productId } = line;
        // The line knows only the product's id, so name, unit and stock follow the products prop
        // at each render.
        const product = products.find(({ id }) => id === productId);
        // A product that is gone and a negative stock both count as 0.
        const stock = Math.max(0, product?.currentStock ?? 0);
        return (
          <DispatchLine
            key={productId}
            line={line}
            product={product}
            stock={stock}
            onChange={(quantity) =>
              onChange((current) => changeDispatchQuantity(current, productId, quantity))
            }
            onRemove={() =>
              onChange((current) => current.filter((other) => other.productId !== productId))
            }
          />
        );
      })}
    </ul>
  </section>
);

interface DispatchLineProps {
  line: TransferLine;
  /** Missing once somebody deleted it. */
  product: Product | undefined;
  stock: number;
  onChange: (quantity: number) => void;
  onRemove: () => void;
}

function DispatchLine({ line, product, stock, onChange, onRemove }: DispatchLineProps) {
  const { quantity } = line;
  const name = product?.name ?? "Producto";
  const unit = product?.unit ?? "UND";
  const packaging = product && largestPackaging(product);
  // Tells a quantity that somebody typed from the one that the line began with. An untouched 1
  // isn't a loose unit to keep: 2 boxes of twelve then make 24, not 25. After 25 was typed,
  // focusing the package field stores 25, and 3 boxes make 36 plus the loose 1, so 37. The stored
  // number is needed since quantity changes with each key: after "0.5" it would be 7, and those 7
  // would count as loose at the next key.
  const [isTyped, setIsTyped] = useState(false);
  /** As it was when somebody began to type packages: the loose units that he typed stay. */
  const [before, setBefore] = useState(0);
  const field = {
    quantity,
    // Shared by both fields, so typing in either one marks the line as typed.
    onQuantity: (typed: number) => {
      setIsTyped(true);
      onChange(typed);
    },
    // A field left at zero falls back to one unit; taking a product off the list is left to the
    // remove button.
    onLeave: () => {
      if (quantity === 0) onChange(1);
    },
  };
  return (
    <li className={styles.line}>
      <div className={styles.texts}>
        <strong>{name}</strong>
        <span className={styles.stock}>
          Disponible: {stock} {unit}
        </span>
      </div>
      <IconButton icon={Trash2} label="Quitar" onClick={onRemove} />
      <div className={styles.fields}>
        {packaging && (
          <QuantityField
            {...field}
            label={`${packaging.name} x${packaging.unitsPerPackage}`}
            value={String(splitIntoPackages(quantity, packaging).packages)}
            unitsOf={(packages) => withPackages(before, packages, packaging)}
            onFocus={() => setBefore(isTyped ? quantity : 0)}
          />
        )}
        <QuantityField
          {...field}
          label="Unidades en total"
          aria-label={`Cantidad de ${name}`}
          isLabelHidden={!packaging}
          unit={unit}
          value={quantity === 0 ? "" : plainQuantity(quantity)}
          unitsOf={(units) => units}
          error={sentQuantityError(product, quantity)}
        />
      </div>
    </li>
  );
}

interface QuantityFieldProps extends Omit<ComponentProps<typeof NumberField>, "onChange"> {
  /** What the field says while nobody types. */
  value: string;
  quantity: number;
  /** How many units a typed number stands for. */
  unitsOf: (typed: number) => number;
  onQuantity: (quantity: number) => void;
  onLeave: () => void;
}

/** Keeps what is typed as long as it says the same as the quantity: "0." is on its way to a half. */
function QuantityField(props: QuantityFieldProps) {
  const { value, quantity, unitsOf, onQuantity, onLeave, ...field } = props;
  // Null means that nobody is typing and the field shows value.
  const [typed, setTyped] = useState<string | null>(null);
  const errorOf = (text: string) => commaQuantityError(text, field.unit);
  // A text with an error counts as 0, so the line doesn't go on with an older number that the
  // field no longer shows.
  const read = (text: string) => (errorOf(text) ? 0 : unitsOf(parseNumberOrZero(text)));
  // Compares units, not texts. "2." stays while the quantity is 2; once the other field makes it
  // 5, the text no longer fits and value takes its place.
  const isCurrent = typed !== null && read(typed) === quantity;
  return (
    <NumberField
      {...field}
      value={isCurrent ? typed : value}
      onChange={(input) => {
        const text = quantityInput(input);
        // An input that quantityInput refuses leaves both the text and the quantity as they were.
        if (text === undefined) return;
        setTyped(text);
        onQuantity(read(text));
      }}
      onBlur={() => {
        // Such a text reads as 0, and onLeave would turn that into 1 and wipe out what was typed.
        if (isCurrent && errorOf(typed)) return; // to be put right first
        setTyped(null);
        onLeave();
      }}
    />
  );
}
