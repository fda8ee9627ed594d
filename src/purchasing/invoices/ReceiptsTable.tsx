/*
 * Describes how a receipt appears in the list, once as the columns of a table and once as the row
 * of a phone. Both take their texts from the small functions at the end, so number, goods and
 * totals read the same in each. It keeps no state: the caller filters the receipts, supplies the
 * button for an empty list and decides what opening a receipt does.
 */
import { FileText } from "lucide-react";
import type { ReactNode } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { CellLines, type Column, NarrowLine, RecordList } from "#app/widgets/RecordList";
import { formatShortDate, formatTime } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import { receivedQuantityLabel } from "#purchasing/reception/receivedQuantityLabel";
import { lineName } from "#purchasing/reception/receptionLineRules";
import { documentNumbers, invoiceOf, otherGoodsTotal } from "#purchasing/supplierInvoiceRules";
import { unitsInReceipt } from "./invoiceFilterRules";
import styles from "./ReceiptsTable.module.css";

/**
 * The key is a text that changes with the search or the period, handed to RecordList along with
 * the receipts.
 */
interface ReceiptsTableProps {
  receipts: readonly PurchaseReceipt[];
  /** The search and the period behind the list. */
  listKey: string;
  /** The button below an empty list. */
  emptyAction: ReactNode;
  onOpen: (receipt: PurchaseReceipt) => void;
}

export function ReceiptsTable({ receipts, listKey, emptyAction, onOpen }: ReceiptsTableProps) {
  // Built inside the component because the button of the last column needs onOpen.
  const columns: readonly Column<PurchaseReceipt>[] = [
    {
      title: "N° Factura",
      cell: (receipt) => <strong className={styles.number}>{numberOf(receipt)}</strong>,
    },
    {
      title: "Proveedor",
      // The first items are repeated under the supplier because the column that also shows them is
      // for wide screens only.
      cell: (receipt) => (
        <>
          {receipt.supplierName}
          <NarrowLine>{firstItems(receipt)}</NarrowLine>
        </>
      ),
    },
    {
      title: "Fecha y Hora",
      cell: ({ createdAt }) => (
        <CellLines title={formatShortDate(createdAt)} detail={formatTime(createdAt)} />
      ),
    },
    {
      title: "Mercadería Ingresada",
      isWideOnly: true,
      cell: (receipt) => <CellLines title={amountText(receipt)} detail={firstItems(receipt)} />,
    },
    {
      title: "Total Factura",
      isNumeric: true,
      // The amount is that of the factura; the total of the goods stands below it only when there
      // is one to tell.
      cell: (receipt) => (
        <CellLines
          isBold
          title={moneyText(invoiceOf(receipt).total)}
          detail={goodsTotalText(receipt)}
        />
      ),
    },
    {
      title: "Recibido Por",
      isWideOnly: true,
      cell: ({ receivedBy }) => receivedBy || "Personal",
    },
    {
      title: "Acciones",
      isNumeric: true,
      // Does the same as opening the row itself, since both call onOpen with the receipt.
      cell: (receipt) => (
        <ActionButton
          label="Ver Detalle"
          title="Ver desglose detallado de la factura"
          variant="secondary"
          size="sm"
          onClick={() => onOpen(receipt)}
        />
      ),
    },
  ];

  // On a phone, a receipt without a separate goods total shows just its items: the missing text is
  // filtered out before joining, so no stray dot is left.
  return (
    <RecordList
      label="Facturas de proveedores"
      items={receipts}
      keyOf={({ id }) => id}
      columns={columns}
      listKey={listKey}
      onOpen={onOpen}
      phoneRow={(receipt) => ({
        title: receipt.supplierName,
        subtitle: `${numberOf(receipt)} · ${formatShortDate(receipt.createdAt)}`,
        more: [goodsTotalText(receipt), firstItems(receipt)].filter(Boolean).join(" · "),
        trailing: moneyText(invoiceOf(receipt).total),
      })}
      empty={
        <EmptyState
          icon={FileText}
          title="No hay facturas en este período"
          description="Las facturas registradas en Recepción de Mercadería aparecerán listadas aquí automáticamente."
          action={emptyAction}
        />
      }
    />
  );
}

const numberOf = (receipt: PurchaseReceipt): string => documentNumbers(receipt) || "S/N";

/**
 * Compares with undefined instead of testing for a truthy value, so a total of zero would still be
 * written.
 */
function goodsTotalText(receipt: PurchaseReceipt): string | undefined {
  const total = otherGoodsTotal(receipt);
  return total === undefined ? undefined : `Mercadería: ${moneyText(total)}`;
}

/**
 * The first number counts the lines of the receipt, the second the units in them.
 */
const amountText = (receipt: PurchaseReceipt): string =>
  `${receipt.items.length} ítem(s) (${unitsInReceipt(receipt)} un.)`;

/**
 * Names two lines at most. With three, the first two are followed by "..."; with exactly two there
 * are no dots, and without items the text is empty.
 */
const firstItems = ({ items }: PurchaseReceipt): string =>
  items
    .slice(0, 2)
    .map((item) => `${receivedQuantityLabel(item)} ${lineName(item) || "Producto"}`)
    .join(", ") + (items.length > 2 ? "..." : "");
