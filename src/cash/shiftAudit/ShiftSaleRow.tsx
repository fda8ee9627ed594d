import { Printer } from "lucide-react";
import type { MouseEvent } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { classNames } from "#app/widgets/classNames";
import { tableStyles } from "#app/widgets/DataTable";
import { IconButton } from "#app/widgets/IconButton";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { localDateTime } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import type { Sale } from "#core/db/records/sale";
import { formatDocumentNumber } from "#einvoice/documentSeriesRules";
import styles from "./ShiftSaleRow.module.css";
import { isMixed } from "./shiftSalesRules";

export interface ShiftSaleActions {
  readonly onOpen: (sale: Sale) => void;
  readonly onReprint: (sale: Sale) => void;
  /** Missing where payments can't be corrected. */
  readonly onChangePayment: ((sale: Sale) => void) | undefined;
}

interface ShiftSaleRowProps extends ShiftSaleActions {
  sale: Sale;
}

export function ShiftSaleRow({ sale, onOpen, onReprint, onChangePayment }: ShiftSaleRowProps) {
  const isCancelled = sale.status === "CANCELLED";
  const number = formatDocumentNumber(sale.series, sale.correlative);

  function openUnlessPressed({ target }: MouseEvent) {
    const isOnButton = target instanceof Element && target.closest("button");
    if (!isOnButton) onOpen(sale);
  }

  return (
    // The number is a button that does the same, for the keyboard.
    <tr
      className={classNames(styles.row, isCancelled && styles.cancelled)}
      onClick={openUnlessPressed}
    >
      <td className={styles.document}>
        <button type="button" aria-label={`Ver ${number}`} onClick={() => onOpen(sale)}>
          {number}
        </button>
        <StatusBadge variant={sale.documentType === "FACTURA" ? "info" : "neutral"} dot={false}>
          {sale.documentType}
        </StatusBadge>
      </td>
      <td className={styles.time}>{localDateTime(sale.createdAt).time}</td>
      <td className={styles.customer}>{sale.customerBusinessName || "Público General"}</td>
      <td className={styles.products}>
        {(sale.items ?? []).map((item) => `${item.quantity}x ${item.productName}`).join(" · ")}
      </td>
      <td className={styles.method}>{methodText(sale)}</td>
      <td className={classNames(tableStyles.numericCell, styles.total)}>
        {moneyText(sale.totalAmount)}
      </td>
      <td className={styles.actions}>
        <IconButton icon={Printer} label="Reimprimir ticket" onClick={() => onReprint(sale)} />
        {onChangePayment && !isCancelled && (
          <ActionButton
            label="Cambiar"
            variant="secondary"
            size="sm"
            title="Corregir método de pago si te equivocaste al cobrar"
            aria-label={`Cambiar el método de pago de ${number}`}
            onClick={() => onChangePayment(sale)}
          />
        )}
      </td>
    </tr>
  );
}

const methodTexts: Readonly<Record<string, string>> = {
  CASH: "Efectivo",
  YAPE: "Yape",
  CARD: "Tarjeta",
};

const methodText = (sale: Sale): string =>
  isMixed(sale) ? "Mixto" : (methodTexts[sale.paymentMethod] ?? sale.paymentMethod);
