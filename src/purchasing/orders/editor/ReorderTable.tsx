import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { formatMoney, multiplyCents } from "#core/db/money/cents";
import type { ProductId } from "#core/db/records/ids";
import { costChangePercent } from "../orderCostRules";
import { formatOrderQuantity, formatPercentChange, trendLabels } from "../orderFormat";
import type { PacksByProduct, ReorderRow } from "../suggestion/reorderRowRules";
import { DraftNumberField } from "./DraftNumberField";
import styles from "./OrderEditor.module.css";

interface ReorderTableProps {
  rows: readonly ReorderRow[];
  packs: PacksByProduct;
  storeName: string;
  isReadOnly: boolean;
  onChangePacks: (productId: ProductId, packs: number) => void;
}

const pageLength = 50;

/** A supplier's products: what there is, what sells, and how much to order. */
export function ReorderTable(props: ReorderTableProps) {
  const { rows, packs, storeName, isReadOnly, onChangePacks } = props;
  const [shownCount, setShownCount] = useState(pageLength);
  const left = rows.length - shownCount;
  const packsOf = ({ productId }: ReorderRow) => packs.get(productId) ?? 0;
  const subtotalOf = (row: ReorderRow) => formatMoney(multiplyCents(row.costCents, packsOf(row)));

  const packsField = (row: ReorderRow) => (
    <div className={styles.packs}>
      <DraftNumberField
        label={`Cantidad a pedir de ${row.name}`}
        isLabelHidden
        value={packsOf(row)}
        disabled={isReadOnly}
        onChange={(value) => onChangePacks(row.productId, value)}
      />
    </div>
  );

  const columns: readonly Column<ReorderRow>[] = [
    { title: "Producto", isWideOnly: true, cell: ({ code }) => code || "-" },
    {
      title: "Descripción",
      cell: ({ name, brand }) => <CellLines isBold title={name} detail={brand} />,
    },
    { title: "Tienda", isWideOnly: true, cell: () => storeName },
    {
      title: "Stock",
      isNumeric: true,
      cell: (row) => <CellLines title={stockText(row)} detail={onOrderText(row)} />,
    },
    {
      title: "Venta promedio",
      isNumeric: true,
      cell: (row) => (
        <CellLines title={`${row.dailyAverage} / día`} detail={trendLabels[row.trend]} />
      ),
    },
    { title: "Sugerido", isNumeric: true, cell: ({ suggestedPacks }) => suggestedPacks },
    { title: "Cantidad a pedir", cell: packsField },
    { title: "UdM", cell: ({ packLabel }) => packLabel },
    {
      title: "Precio",
      isNumeric: true,
      cell: ({ costCents, costIsEstimate }) => (
        <CellLines title={formatMoney(costCents)} detail={costIsEstimate && "Costo de la ficha"} />
      ),
    },
    { title: "Variación", isNumeric: true, cell: (row) => <CostChange row={row} /> },
    { title: "Subtotal", isNumeric: true, isWideOnly: true, cell: subtotalOf },
  ];

  return (
    <RecordList
      label="Productos del proveedor"
      items={rows.slice(0, shownCount)}
      keyOf={({ productId }) => productId}
      columns={columns}
      phoneRow={(row) => ({
        title: row.name,
        subtitle: `${row.packLabel} a ${formatMoney(row.costCents)}`,
        more: (
          <>
            <span>Stock {stockText(row)}</span>
            <span>{onOrderText(row)}</span>
            <span>{row.dailyAverage} / día</span>
            <span>Sugerido {row.suggestedPacks}</span>
            {row.previousCostCents !== undefined && (
              <span>
                Precio <CostChange row={row} />
              </span>
            )}
          </>
        ),
        actions: packsField(row),
      })}
      footer={
        left > 0 && (
          <ActionButton
            label={`Mostrar más (${left} restantes)`}
            variant="secondary"
            onClick={() => setShownCount(shownCount + pageLength)}
          />
        )
      }
    />
  );
}

const stockText = ({ stock, surplusUnits }: ReorderRow): string =>
  formatOrderQuantity(stock) + (surplusUnits > 0 ? ` (sobran ${surplusUnits})` : "");

const onOrderText = ({ onOrderUnits }: ReorderRow): string | false =>
  onOrderUnits > 0 && `En camino ${formatOrderQuantity(onOrderUnits)}`;

function CostChange({ row: { costCents, previousCostCents } }: { row: ReorderRow }) {
  const change = costChangePercent(costCents, previousCostCents);
  const look = !change ? styles.same : change > 0 ? styles.dearer : styles.cheaper;
  return <span className={look}>{formatPercentChange(change)}</span>;
}
