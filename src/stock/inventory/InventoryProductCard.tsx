/*
 * Turns a product into the texts, variants and buttons of an `InventoryCard`, with a line for each
 * packaging. It saves and deletes nothing: editing and deleting go to the parent as a
 * `CatalogDialog` through `onChange`, and the kardex opens through `onOpenKardex`. The card is
 * memoised, so the parent has to pass the same objects and functions for as long as nothing has
 * changed.
 */
import { Pencil, ScrollText, Trash2 } from "lucide-react";
import { memo } from "react";
import { IconButton } from "#app/widgets/IconButton";
import type { CatalogDialog } from "#catalog/catalogScreen/CatalogDialogs";
import { countedUnit, marginText } from "#catalog/catalogScreen/stockTextRules";
import { largestPackaging, packagingCostMargin, packagingStockText } from "#catalog/packagingRules";
import { unitCostText } from "#catalog/unitCostRules";
import { formatFixed, roundTo } from "#core/db/money/numbers";
import { moneyText } from "#core/db/money/soles";
import type { Packaging, Product } from "#core/db/records/product";
import { InventoryCard } from "./InventoryCard";
import styles from "./InventoryCard.module.css";
import { stockStatusLabels, stockStatusOf } from "./inventoryFilterRules";

interface InventoryProductCardProps {
  product: Product;
  /**
   * `memo` compares by identity: a handler created in each render of the parent would redraw all
   * the cards.
   */
  onOpenKardex: (product: Product) => void;
  /** Missing where nothing can be changed. */
  onChange: ((dialog: CatalogDialog) => void) | undefined;
  /**
   * Has an effect only together with `onChange`.
   */
  canDelete: boolean;
}

/**
 * Keyed by what `stockStatusOf` answers. The same keys pick the label and the style class of the
 * stock figure, so a further state needs an entry in each.
 */
const stockVariants = { OUT: "danger", LOW: "warning", IN: "success" } as const;

/** Drawn again only when something about it changes: a search types over dozens of them. */
export const InventoryProductCard = memo(function InventoryProductCard(
  props: InventoryProductCardProps,
) {
  const { product, onOpenKardex, onChange, canDelete } = props;
  // A product without packagings gets an empty list, and the length check below then draws no
  // `ul`.
  const { name, currentStock, price, costPrice, packagings = [] } = product;
  const status = stockStatusOf(currentStock);

  // Undefined where nothing can be changed, which takes away the pencil and turns the name into
  // plain text.
  const edit = onChange && (() => onChange({ kind: "PRODUCT", item: product }));
  // Travels with the DELETE_PRODUCT dialog; the card itself doesn't ask.
  const question = `¿Está seguro de eliminar "${name}" del catálogo de inventario?`;

  // The stock is rounded for display only: 7.3334 reads 7.333, while the status and the packaging
  // text get the full figure. A blank category reads GENERAL.
  return (
    <InventoryCard
      category={product.category.trim() || "GENERAL"}
      name={name}
      status={{ variant: stockVariants[status], label: stockStatusLabels[status] }}
      onEdit={edit}
      figures={[
        {
          label: "Stock disponible",
          value: (
            <span className={styles[status]}>
              {roundTo(currentStock, 3)} {countedUnit(product.unit, "un.")}
            </span>
          ),
          note: packagingStockText(currentStock, largestPackaging(product)),
        },
        {
          label: "Precio Venta",
          value: moneyText(price),
          note: `Margen: ${marginText(product)}`,
        },
      ]}
      cost={`Costo: ${unitCostText(costPrice)}`}
      actions={
        <>
          <IconButton
            icon={ScrollText}
            label={`Kardex de ${name}`}
            title="Kardex"
            onClick={() => onOpenKardex(product)}
          />
          {edit && <IconButton icon={Pencil} label="Editar producto" onClick={edit} />}
          {onChange && canDelete && (
            <IconButton
              icon={Trash2}
              label="Eliminar producto"
              onClick={() => onChange({ kind: "DELETE_PRODUCT", item: product, question })}
            />
          )}
        </>
      }
    >
      {packagings.length > 0 && (
        <ul aria-label="Empaques" className={styles.packagings}>
          {packagings.map((packaging) => (
            <PackagingLine key={packaging.id} packaging={packaging} unitCost={costPrice} />
          ))}
        </ul>
      )}
    </InventoryCard>
  );
});

function PackagingLine({ packaging, unitCost }: { packaging: Packaging; unitCost: number }) {
  const { name, unitsPerPackage, price } = packaging;
  // Without a margin the percentage is left out together with its dot. The colour goes by the
  // unrounded margin, so -0.4 is styled as a loss although no decimals are shown, and exactly 0 as
  // a gain.
  const { cost, marginPct: margin } = packagingCostMargin(unitCost, packaging);
  return (
    <li>
      <span>
        {name} x{unitsPerPackage} · {moneyText(price)}
      </span>
      <span className={styles.note}>
        Costo {moneyText(cost)}
        {margin !== undefined && (
          <>
            {" · "}
            <span className={margin < 0 ? styles.loss : styles.gain}>
              {formatFixed(margin, 0)}%
            </span>
          </>
        )}
      </span>
    </li>
  );
}
