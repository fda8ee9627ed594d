import { PackageOpen, Trash2 } from "lucide-react";
import { type ComponentProps, useState } from "react";
import { EmptyState } from "#app/widgets/EmptyState";
import { FieldHeading } from "#app/widgets/Field";
import { IconButton } from "#app/widgets/IconButton";
import { NumberField } from "#app/widgets/TextField";
import { largestPackaging, splitIntoPackages } from "#catalog/packagingRules";
import type { Product } from "#core/db/records/product";
import type { TransferLine } from "../transferRules";
import styles from "./DispatchItemsPanel.module.css";
import {
  changeDispatchQuantity,
  type DispatchLines,
  parseWholeUnits,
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
        const product = products.find(({ id }) => id === productId);
        const stock = Math.max(0, product?.currentStock ?? 0);
        return (
          <DispatchLine
            key={productId}
            line={line}
            product={product}
            stock={stock}
            onChange={(quantity) =>
              onChange((current) => changeDispatchQuantity(current, productId, quantity, stock))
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
  const leave = () => {
    if (quantity < 1) onChange(1);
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
          <WholeNumberField
            label={`${packaging.name} x${packaging.unitsPerPackage}`}
            value={String(splitIntoPackages(quantity, packaging).packages)}
            onNumber={(packages) => onChange(withPackages(quantity, packages, packaging))}
            onLeave={leave}
          />
        )}
        <WholeNumberField
          label="Unidades"
          aria-label={`Cantidad de ${name}`}
          isLabelHidden={!packaging}
          unit={unit}
          value={quantity === 0 ? "" : String(quantity)}
          onNumber={onChange}
          onLeave={leave}
        />
      </div>
    </li>
  );
}

interface WholeNumberFieldProps extends Omit<ComponentProps<typeof NumberField>, "onChange"> {
  value: string;
  onNumber: (value: number) => void;
  onLeave: () => void;
}

/** Of "2.5" it takes the 2. Without what was typed in between, the 5 would make it 25. */
function WholeNumberField({ value, onNumber, onLeave, ...field }: WholeNumberFieldProps) {
  const [unfinished, setUnfinished] = useState<string | null>(null);
  return (
    <NumberField
      {...field}
      inputMode="numeric"
      value={unfinished ?? value}
      onChange={(text) => {
        const typed = parseWholeUnits(text);
        if (typed === undefined) return;
        setUnfinished(/^\d*$/.test(text) ? null : text);
        onNumber(typed);
      }}
      onBlur={() => {
        setUnfinished(null);
        onLeave();
      }}
    />
  );
}
