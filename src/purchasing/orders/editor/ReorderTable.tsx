import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { NumberField } from "#app/widgets/TextField";
import { formatMoney, multiplyCents } from "#core/db/money/cents";
import { costChangePercent } from "../orderCostRules";
import { formatOrderQuantity, formatPercentChange, trendLabels } from "../orderFormat";
import type { ReorderRow } from "../suggestion/reorderRowRules";
import styles from "./OrderEditor.module.css";
import type { OrderEditing } from "./useOrderEditor";

interface ReorderTableProps {
  rows: readonly ReorderRow[];
  fields: OrderEditing["packFields"];
  storeName: string;
  isReadOnly: boolean;
  onChangePacks: OrderEditing["setPacks"];
}

const pageLength = 50;

/** A supplier's products: what there is, what sells, and how much to order. */
export function ReorderTable(props: ReorderTableProps) {
  const { rows, fields, storeName, isReadOnly, onChangePacks } = props;
  const [shownCount, setShownCount] = useState(pageLength);
  const left = rows.length - shownCount;
  const fieldOf = ({ productId }: ReorderRow) => fields.get(productId) ?? { text: "0", packs: 0 };
  const subtotalOf = (row: ReorderRow) =>
    formatMoney(multiplyCents(row.costCents, fieldOf(row).packs));

  function packsField(row: ReorderRow) {
    const { text, packs, error } = fieldOf(row);
    return (
      <div className={styles.packs}>
        <NumberField
          label={`Cantidad a pedir de ${row.name}`}
          isLabelHidden
          countedIn={row.packLabel}
          value={text}
          error={error}
          disabled={isReadOnly}
          onChange={(typed) => onChangePacks(row.productId, typed)}
          onBlur={() => {
            if (!error && text !== String(packs)) onChangePacks(row.productId, packs);
          }}
        />
      </div>
    );
  }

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
