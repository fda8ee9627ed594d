/*
 * Describes the product table as data: a fixed list of columns, each with a title and a function
 * that draws its cell, handed to RecordTable together with the products. Where changes is given, a
 * column of edit and delete buttons and the choice of rows are added; without it the same table
 * can just be read. It holds no state: the chosen ids live in the selection that comes with
 * changes, and the buttons hand the product back to the caller.
 */
import { Barcode, Pencil, Trash2 } from "lucide-react";
import { IconButton } from "#app/widgets/IconButton";
import { CellLines, type Column, RecordTable } from "#app/widgets/RecordList";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { unitCostText } from "#catalog/unitCostRules";
import { moneyText } from "#core/db/money/soles";
import type { Product } from "#core/db/records/product";
import styles from "./CatalogTable.module.css";
import { ProductPicture } from "./ProductPicture";
import { marginText, stockBadge, unitBehind } from "./stockTextRules";
import type { ProductSelection } from "./useProductSelection";

interface ProductTableProps {
  products: readonly Product[];
  /** The search and the filters behind them. */
  listKey: string;
  /** Missing where nothing can be changed. */
  changes?: ProductChanges | undefined;
}

export interface ProductChanges {
  readonly selection: ProductSelection;
  readonly onEdit: (product: Product) => void;
  readonly onDelete: (product: Product) => void;
}

/**
 * columns and actions are constants further down. They are read while rendering, when the module
 * has run to its end; calling this while the module loads would throw.
 */
export function ProductTable({ products, listKey, changes }: ProductTableProps) {
  return (
    <RecordTable
      label="Productos"
      items={products}
      keyOf={({ id }) => id}
      listKey={listKey}
      columns={changes ? [...columns, actions(changes)] : columns}
      choice={
        changes && {
          isChosen: ({ id }) => changes.selection.ids.has(id),
          label: ({ name }) => `Elegir ${name}`,
          onChange: changes.selection.setMany,
        }
      }
    />
  );
}

const columns: readonly Column<Product>[] = [
  {
    title: "PRODUCTO",
    cell: (product) => (
      <div className={styles.item}>
        <ProductPicture product={product} />
        <div>
          <CellLines isBold title={product.name} detail={originText(product)} />
        </div>
      </div>
    ),
  },
  {
    title: "CATEGORÍA",
    isWideOnly: true,
    cell: ({ category }) => category && <StatusBadge dot={false}>{category}</StatusBadge>,
  },
  {
    title: "PRECIO VENTA",
    isNumeric: true,
    // A price per KG gets "/kg" as its detail; with UND or no unit the detail is an empty string.
    cell: ({ price, unit }) => (
      <CellLines isBold title={moneyText(price)} detail={unitBehind(unit, "/")} />
    ),
  },
  {
    title: "COSTO ESTIMADO",
    isNumeric: true,
    cell: ({ costPrice, unit }) => (
      <CellLines title={unitCostText(costPrice)} detail={unitBehind(unit, "/")} />
    ),
  },
  { title: "MARGEN %", isNumeric: true, cell: marginText },
  {
    title: "STOCK VITRINA",
    cell: (product) => {
      // Undefined means there is no stock to count, as with a dish, and becomes a dash. A stock of
      // 0 does have a badge, "Agotado".
      const badge = stockBadge(product);
      return badge ? <StatusBadge variant={badge.variant}>{badge.text}</StatusBadge> : "—";
    },
  },
  {
    title: "CÓDIGO / BARRA",
    isWideOnly: true,
    cell: ({ barcode }) =>
      barcode ? (
        <span className={styles.code}>
          <Barcode size={16} />
          {barcode}
        </span>
      ) : (
        "—"
      ),
  },
];

/**
 * filter(Boolean) drops a missing or empty brand before the join, so no separator is left in
 * front: "Gloria · Proveedor Externo", or "Proveedor Externo" alone.
 */
const originText = ({ brand, isProducedInHouse }: Product): string =>
  [brand, isProducedInHouse ? "Producción Propia" : "Proveedor Externo"]
    .filter(Boolean)
    .join(" · ");

const actions = ({ onEdit, onDelete }: ProductChanges): Column<Product> => ({
  title: "ACCIONES",
  isNumeric: true,
  cell: (product) => (
    <div className={styles.actions}>
      <IconButton
        icon={Pencil}
        label={`Editar ${product.name}`}
        title="Modificar precio y ficha del producto"
        onClick={() => onEdit(product)}
      />
      <IconButton
        icon={Trash2}
        label={`Eliminar ${product.name}`}
        title="Eliminar producto del catálogo"
        onClick={() => onDelete(product)}
      />
    </div>
  ),
});
