/*
 * Draws raw materials as a table from a fixed list of columns, plus one with edit and delete
 * buttons where changes is given. The rows can't be chosen, unlike those of the product table.
 * Cells are computed from the record alone, and the buttons hand that record to the callbacks;
 * what happens then is up to the caller.
 */
import { Pencil, Trash2, Wheat } from "lucide-react";
import { IconButton } from "#app/widgets/IconButton";
import { type Column, RecordTable } from "#app/widgets/RecordList";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { unitCostText } from "#catalog/unitCostRules";
import { formatFixed } from "#core/db/money/numbers";
import type { RawMaterial } from "#core/db/records/product";
import styles from "./CatalogTable.module.css";
import { packageText } from "./stockTextRules";

interface RawMaterialTableProps {
  materials: readonly RawMaterial[];
  listKey: string;
  /** Missing where nothing can be changed. */
  changes?: RawMaterialChanges | undefined;
}

export interface RawMaterialChanges {
  readonly onEdit: (material: RawMaterial) => void;
  readonly onDelete: (material: RawMaterial) => void;
}

/**
 * Spreading makes a new array, so the shared columns stay as they are for a table without changes.
 */
export const RawMaterialTable = ({ materials, listKey, changes }: RawMaterialTableProps) => (
  <RecordTable
    label="Insumos"
    items={materials}
    keyOf={({ id }) => id}
    listKey={listKey}
    columns={changes ? [...columns, actions(changes)] : columns}
  />
);

const columns: readonly Column<RawMaterial>[] = [
  {
    title: "Insumo",
    cell: ({ name }) => (
      <div className={styles.item}>
        <span className={styles.icon}>
          <Wheat size={20} />
        </span>
        <strong>{name}</strong>
      </div>
    ),
  },
  {
    title: "Categoría",
    isWideOnly: true,
    // An empty category is returned as it is, and React draws nothing for it, where a badge would
    // stand there without text.
    cell: ({ category }) => category && <StatusBadge dot={false}>{category}</StatusBadge>,
  },
  {
    title: "Costo Unitario",
    isNumeric: true,
    cell: ({ costPerUnit, unitOfMeasure }) => `${unitCostText(costPerUnit)} / ${unitOfMeasure}`,
  },
  {
    title: "Unidad Base",
    isWideOnly: true,
    cell: ({ unitOfMeasure }) => <StatusBadge dot={false}>{unitOfMeasure}</StatusBadge>,
  },
  { title: "Presentación", isWideOnly: true, cell: packageText },
  {
    title: "Stock Actual",
    // The minimum itself already counts as too little. The unrounded stock is compared, so with a
    // minimum of 5 a stock of 5 is danger and 5.004 is success, though both read 5.00.
    cell: ({ currentStock, minStockAlert, unitOfMeasure }) => (
      <StatusBadge variant={currentStock <= minStockAlert ? "danger" : "success"}>
        {formatFixed(currentStock, 2)} {unitOfMeasure}
      </StatusBadge>
    ),
  },
  {
    title: "Stock Mínimo",
    isNumeric: true,
    cell: ({ minStockAlert, unitOfMeasure }) => `${minStockAlert} ${unitOfMeasure}`,
  },
];

const actions = ({ onEdit, onDelete }: RawMaterialChanges): Column<RawMaterial> => ({
  title: "Acciones",
  isNumeric: true,
  cell: (material) => (
    <div className={styles.actions}>
      <IconButton
        icon={Pencil}
        label={`Editar ${material.name}`}
        title="Modificar insumo"
        onClick={() => onEdit(material)}
      />
      <IconButton
        icon={Trash2}
        label={`Eliminar ${material.name}`}
        title="Eliminar insumo"
        onClick={() => onDelete(material)}
      />
    </div>
  ),
});
