/*
 * Shows the stock card of one product in a modal, for the month chosen in a field, with an Excel
 * export beside it. The card is loaded once for a store and product; another month only rebuilds
 * the rows from what is already in memory. Table and export both go through rowsOf, so they reckon
 * alike. While card and error are both null the dialog shows that it is loading.
 */
import { ScrollText } from "lucide-react";
import { useEffect, useId, useMemo, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { Loading } from "#app/widgets/Loading";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import { type Column, RecordTable } from "#app/widgets/RecordList";
import { TextField } from "#app/widgets/TextField";
import { unitCostText } from "#catalog/unitCostRules";
import { displayDate, displayTime, limaDate } from "#core/calendar";
import { formatMoney } from "#core/db/money/cents";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import { ExportExcelButton } from "#documents/excelExport/ExportExcelButton";
import type { ExportRange } from "#documents/excelExport/exportPeriodRules";
import { formatOrderQuantity } from "#purchasing/orders/orderFormat";
import styles from "./KardexDialog.module.css";
import { kardexExportDefinition } from "./kardexExport";
import { buildKardexRows, type KardexRow, kardexMovementLabels, monthRange } from "./kardexRules";
import type { StockCard } from "./loadKardex";

interface KardexDialogProps {
  /**
   * Name and id are enough here, since the stock and costs that the rows need arrive with the
   * loaded card.
   */
  product: Pick<Product, "id" | "name">;
  onClose: () => void;
}

/** Explains the stock of a product, month by month, up to what is on the shelf. */
export function KardexDialog({ product, onClose }: KardexDialogProps) {
  const { card, error } = useStockCard(product.id);
  // Cuts today's date in Lima to year and month, the form that monthRange reads; the sample text
  // serves only for its length of 7. Given as a function, it runs on the first render only.
  const [month, setMonth] = useState(() => limaDate(new Date()).slice(0, "2026-03".length));
  const rows = useMemo(() => {
    // A cleared or unreadable month gives null, which ends in an empty table instead of an error.
    const range = monthRange(month);
    return card && range ? rowsOf(card, range) : [];
  }, [card, month]);

  // The export takes its own range and not the month in the field, and gets no rows until the card
  // is there. Below the table, one row or none counts as an empty month, because an opening
  // balance alone is no movement.
  return (
    <ModalShell
      id={useId()}
      title={`Kardex: ${product.name}`}
      icon={ScrollText}
      wide
      onClose={onClose}
    >
      <div className={styles.tools}>
        <TextField label="Mes" type="month" value={month} onChange={setMonth} />
        <ExportExcelButton
          definition={kardexExportDefinition(product.name)}
          load={async (_scope, range) => (card ? rowsOf(card, range) : [])}
        />
      </div>
      {error && <Notice variant="danger">{error}</Notice>}
      {card && (
        <>
          <RecordTable
            label="Movimientos"
            items={rows}
            keyOf={({ at, kind, balance }) => `${at} ${kind} ${balance}`}
            listKey={month}
            columns={columns}
            isStrong={({ kind }) => kind === "OPENING"}
          />
          {rows.length <= 1 && <p className={styles.empty}>Sin movimientos en este mes.</p>}
        </>
      )}
      {!card && !error && <Loading label="Cargando movimientos..." />}
    </ModalShell>
  );
}

/** As it is when the dialog opens. */
function useStockCard(productId: ProductId) {
  const { storeId } = useSession();
  const [card, setCard] = useState<StockCard | null>(null);
  const [error, setError] = useState<string | null>(null);

  useEffect(() => {
    // Belongs to this run of the effect alone. The cleanup turns it off, so a late answer for an
    // earlier product, or after closing, can't overwrite the state.
    let isOpen = true;
    serviceRegistry.kardex.load(storeId, productId).then(
      (loaded) => {
        if (!isOpen) return;
        setCard(loaded);
        setError(loaded ? null : "El producto no es de esta tienda.");
      },
      (cause: unknown) => {
        // Logged even when the dialog has closed meanwhile; only the message on screen depends on
        // isOpen.
        console.error("[kardex]", cause);
        if (isOpen) setError("No se pudo leer el kardex.");
      },
    );
    return () => {
      isOpen = false;
    };
  }, [storeId, productId]);

  return { card, error };
}

/**
 * Movements and product must come from the same load: the opening balance is reckoned back from
 * the product's current stock, so a movement missing on one side would shift every balance.
 */
const rowsOf = ({ movements, product }: StockCard, range: ExportRange): KardexRow[] =>
  buildKardexRows(movements, product, range);

/**
 * Zero gives an empty cell, so a sale shows nothing as an entry and an opening row shows neither.
 * The balance doesn't use this, because there zero or less is worth reading.
 */
const quantityText = (quantity: number) => (quantity > 0 ? formatOrderQuantity(quantity) : "");

/**
 * Kept outside the component, so that each render passes the same array.
 */
const columns: readonly Column<KardexRow>[] = [
  { title: "Fecha", cell: ({ at }) => `${displayDate(limaDate(at))} ${displayTime(at)}` },
  { title: "Movimiento", cell: ({ kind }) => kardexMovementLabels[kind] },
  { title: "Documento", cell: ({ document }) => document },
  { title: "Entrada", isNumeric: true, cell: ({ entry }) => quantityText(entry) },
  { title: "Salida", isNumeric: true, cell: ({ exit }) => quantityText(exit) },
  { title: "Saldo", isNumeric: true, cell: ({ balance }) => formatOrderQuantity(balance) },
  {
    title: "Costo unitario",
    isNumeric: true,
    cell: ({ unitCost }) => unitCostText(unitCost),
  },
  {
    title: "Saldo valorizado",
    isNumeric: true,
    cell: ({ valueCents }) => formatMoney(valueCents),
  },
];
