/*
 * Draws one raw material as a card with its stock, its alert level, a status and, for those
 * allowed, its cost and buttons. The status comes from `materialStatusOf`, and picks both the
 * colour and the label. The two optional callbacks double as rights: what isn't handed in is not
 * offered, and the card keeps no state of its own.
 */
import { ClipboardCheck, Pencil } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { unitCostText } from "#catalog/unitCostRules";
import { formatFixed, multiplyRounded } from "#core/db/money/numbers";
import { moneyText } from "#core/db/money/soles";
import type { RawMaterial } from "#core/db/records/product";
import { InventoryCard } from "./InventoryCard";
import { materialStatusLabels, materialStatusOf } from "./rawMaterialStockRules";

interface RawMaterialCardProps {
  material: RawMaterial;
  /** What it costs is for administrators, who may also change it. */
  onEdit?: ((material: RawMaterial) => void) | undefined;
  /** For whoever may count. */
  onCount?: ((material: RawMaterial) => void) | undefined;
}

/**
 * Must have a key for each status that `materialStatusOf` returns, as the card looks its colour up
 * without a fallback.
 */
const variants = { OUT: "danger", LOW: "warning", IN: "success" } as const;

export function RawMaterialCard({ material, onEdit, onCount }: RawMaterialCardProps) {
  const { name, category, currentStock, minStockAlert, costPerUnit, unitOfMeasure } = material;
  // Judged on the unrounded stock, while the figures show two decimals. With an alert level of 10,
  // a stock of 10.004 reads 10.00 yet is LOW and not OUT, because it is still above 10.
  const status = materialStatusOf(material);
  // Shared by stock and alert level, so that both have the same decimals and unit and can be
  // compared by eye.
  const quantityText = (quantity: number) => `${formatFixed(quantity, 2)} ${unitOfMeasure}`;
  return (
    <InventoryCard
      category={category}
      name={name}
      status={{ variant: variants[status], label: materialStatusLabels[status] }}
      figures={[
        { label: "STOCK ACTUAL", value: quantityText(currentStock) },
        { label: "ALERTA MINIMA", value: quantityText(minStockAlert) },
      ]}
      cost={
        onEdit ? (
          <>
            <div>
              Costo Unit: {unitCostText(costPerUnit)}/{unitOfMeasure}
            </div>
            <div>Valorizado: {moneyText(multiplyRounded(costPerUnit, currentStock, 2))}</div>
          </>
        ) : (
          "Costo restringido a Administrador"
        )
      }
      actions={
        <>
          {onCount && (
            <ActionButton
              label="Contar"
              aria-label={`Contar ${name}`}
              icon={ClipboardCheck}
              variant="secondary"
              size="sm"
              onClick={() => onCount(material)}
            />
          )}
          {onEdit && (
            <ActionButton
              label="Editar Insumo"
              icon={Pencil}
              variant="secondary"
              size="sm"
              onClick={() => onEdit(material)}
            />
          )}
        </>
      }
    />
  );
}
