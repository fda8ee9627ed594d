/*
 * Opens one supplier in a modal with its delivery rate, order and invoice counts, and price
 * history. useSupplierDetail does the reading, and its result is spread into Detail as props once
 * it arrives. Detail lays the history out twice, as table columns and as a phone row, and both
 * draw on lastPriceOf, PriceChange, earlierPrices and dayOf so that they show the same figures.
 */
import { Contact } from "lucide-react";
import { useId } from "react";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { Loading } from "#app/widgets/Loading";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { unitCostText } from "#catalog/unitCostRules";
import { displayDate, limaDate } from "#core/calendar";
import type { Supplier } from "#core/db/records/supplier";
import { pricePercentChange } from "#purchasing/orders/orderCostRules";
import { formatPercentChange } from "#purchasing/orders/orderFormat";
import { supplierDisplayName } from "../supplierMatchRules";
import styles from "./SupplierDetailDialog.module.css";
import { lastPriceOf, type PriceHistory } from "./supplierPriceRules";
import { type SupplierDetail, useSupplierDetail } from "./useSupplierDetail";

interface SupplierDetailDialogProps {
  supplier: Supplier;
  onClose: () => void;
}

export function SupplierDetailDialog({ supplier, onClose }: SupplierDetailDialogProps) {
  // A first read that fails leaves detail null, so without the !hasFailed check below the loading
  // sign would stay under the error notice.
  const { detail, hasFailed } = useSupplierDetail(supplier);
  return (
    <ModalShell
      id={useId()}
      title={supplierDisplayName(supplier)}
      icon={Contact}
      onClose={onClose}
      wide
    >
      {hasFailed && <Notice variant="danger">No se pudo leer el historial del proveedor.</Notice>}
      {detail ? <Detail {...detail} /> : !hasFailed && <Loading />}
    </ModalShell>
  );
}

/**
 * An empty history has two causes, told apart by purchases. A single receipt with only raw
 * materials gives purchases 1 and no history, so the text says that no product was bought yet;
 * purchases 0 says that nothing was.
 */
function Detail({ history, purchases, deliveries, orders, higherInvoices }: SupplierDetail) {
  // When percent is undefined the card shows "-" instead of a figure. The line under it depends on
  // total, which counts only orders with an expected date, so it can be lower than the number on
  // the orders card.
  const { onTime, total, percent } = deliveries;
  return (
    <div className={styles.content}>
      <KpiBand>
        <KpiCard
          label="Entregas a tiempo"
          value={percent === undefined ? "-" : `${percent} %`}
          detail={
            total > 0
              ? `${onTime} de ${total} pedidos con fecha prevista`
              : "Sin pedidos recibidos con fecha prevista"
          }
        />
        <KpiCard label="Pedidos" value={orders} />
        <KpiCard label="Facturas más altas" value={higherInvoices} />
      </KpiBand>
      <h3>Historial de precios</h3>
      {history.length > 0 ? (
        <RecordList
          label="Historial de precios"
          items={history}
          keyOf={({ productId }) => productId}
          columns={columns}
          phoneRow={(product) => ({
            title: product.productName,
            subtitle: dayOf(lastPriceOf(product).lastAt),
            more: earlierPrices(product),
            trailing: (
              <div className={styles.price}>
                <CellLines
                  title={unitCostText(lastPriceOf(product).lastUnitCost)}
                  detail={<PriceChange product={product} />}
                />
              </div>
            ),
          })}
        />
      ) : (
        <p>
          {purchases > 0
            ? "Este historial es de productos: a este proveedor todavía no le compraste ninguno."
            : "Todavía no hay compras a este proveedor."}
        </p>
      )}
    </div>
  );
}

/**
 * Stands below Detail but is read only when Detail renders, by which time the module has been
 * evaluated.
 */
const columns: readonly Column<PriceHistory>[] = [
  {
    title: "Producto",
    cell: ({ productName }) => <div className={styles.product}>{productName}</div>,
  },
  {
    title: "Último",
    isNumeric: true,
    // lastPriceOf takes the first point as the latest, so this relies on the newest-first order
    // that supplierPriceHistory produces.
    cell: (product) => {
      const { lastUnitCost, lastAt } = lastPriceOf(product);
      return <CellLines title={unitCostText(lastUnitCost)} detail={dayOf(lastAt)} />;
    },
  },
  {
    title: "Variación",
    isNumeric: true,
    cell: (product) => <PriceChange product={product} />,
  },
  {
    title: "Compras anteriores",
    // Takes points 1 to 4, since the newest already has its own column, and gives "-" after a
    // single purchase. Repeated prices are listed too, unlike in the variation, which skips them.
    cell: (product) => <span className={styles.earlier}>{earlierPrices(product)}</span>,
  },
];

function PriceChange({ product }: { product: PriceHistory }) {
  // The comparison is with the newest earlier cost that differs, not simply with the purchase
  // before. Costs of 2.8, 2.8 and 2.5, newest first, compare 2.8 with 2.5 and still show the rise.
  const { lastUnitCost, previousUnitCost } = lastPriceOf(product);
  // Stays undefined when the price never differed, which keeps "no comparison" apart from a change
  // of 0. Only a change above 0 gets the rise style.
  const change =
    previousUnitCost === undefined ? undefined : pricePercentChange(lastUnitCost, previousUnitCost);
  return (
    <span className={change !== undefined && change > 0 ? styles.rise : undefined}>
      {formatPercentChange(change)}
    </span>
  );
}

/** With the newest one. */
const priceHistoryPointsShown = 5;

/** A line breaks only between two of them. */
const earlierPrices = ({ points }: PriceHistory): string =>
  points
    .slice(1, priceHistoryPointsShown)
    .map(({ unitCost, at }) => `${unitCostText(unitCost)} (${dayOf(at)})`.replaceAll(" ", "\u00a0"))
    .join("\u00a0· ") || "-";

const dayOf = (time: string): string => displayDate(limaDate(time));
