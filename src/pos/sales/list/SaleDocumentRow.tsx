import { Ban, Eye, Printer } from "lucide-react";
import type { MouseEvent } from "react";
import { ActionMenu } from "#app/widgets/ActionMenu";
import { classNames } from "#app/widgets/classNames";
import { tableStyles } from "#app/widgets/DataTable";
import { IconButton } from "#app/widgets/IconButton";
import { CellLines } from "#app/widgets/RecordList";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { formatDateTime } from "#core/calendar";
import { sumRounded } from "#core/db/money/numbers";
import { moneyText } from "#core/db/money/soles";
import type { Sale } from "#core/db/records/sale";
import {
  customerDocument,
  customerName,
  documentTypeLabels,
  paymentWord,
  saleNumber,
} from "../detail/saleTextRules";
import { SunatStatusBadge } from "../sunatStatus/SunatStatusBadge";
import styles from "./SaleDocumentRow.module.css";

export interface SaleRowActions {
  readonly onOpen: (sale: Sale) => void;
  readonly onReprint: (sale: Sale) => void;
  /** Missing where sales can't be cancelled. */
  readonly onCancel: ((sale: Sale) => void) | undefined;
}

interface SaleDocumentRowProps extends SaleRowActions {
  sale: Sale;
  /** The register that made the sale, where it is known. */
  register: string | undefined;
  /** Somebody waits for an administrator's yes to cancel or correct it. */
  isAwaitingApproval: boolean;
}

export function SaleDocumentRow(props: SaleDocumentRowProps) {
  const { sale, register, isAwaitingApproval, onOpen, onReprint, onCancel } = props;
  const isCancelled = sale.status === "CANCELLED";
  const number = saleNumber(sale);
  const total = moneyText(sale.totalAmount);

  function openUnlessPressed({ target }: MouseEvent) {
    const isOnButton = target instanceof Element && target.closest("button, [popover]");
    if (!isOnButton) onOpen(sale);
  }

  return (
    // The number is a button that does the same, for the keyboard.
    <tr
      className={classNames(styles.row, isCancelled && styles.cancelled)}
      onClick={openUnlessPressed}
    >
      <td className={styles.document}>
        <button type="button" className={styles.number} onClick={() => onOpen(sale)}>
          {number}
        </button>
        <div className={styles.soft}>{documentTypeLabels[sale.documentType]}</div>
      </td>
      <td className={styles.time}>{formatDateTime(sale.createdAt)}</td>
      <td className={styles.customer}>
        <CellLines title={customerName(sale)} detail={customerDocument(sale, "Sin doc.")} />
      </td>
      <td className={styles.wideOnly}>
        <CellLines title={sale.cashierName || "Cajero 01"} detail={register} />
      </td>
      <td className={styles.wideOnly}>
        <SoldItems sale={sale} />
      </td>
      <td className={styles.wideOnly}>
        <CellLines title={paymentWord(sale)} detail={total} />
      </td>
      <td className={styles.status}>
        {isCancelled ? <StatusBadge variant="danger">Anulado</StatusBadge> : <span>Cobrado</span>}
        {!isCancelled && <SunatStatusBadge sale={sale} />}
        {!isCancelled && isAwaitingApproval && (
          <StatusBadge variant="warning">Pendiente de aprobacion</StatusBadge>
        )}
      </td>
      <td className={classNames(tableStyles.numericCell, styles.total)}>{total}</td>
      <td className={styles.actions}>
        <IconButton
          icon={Printer}
          label={`Reimprimir ${number}`}
          title="Ver o Reimprimir Ticket PDF"
          onClick={() => onReprint(sale)}
        />
        <ActionMenu
          label={`Más acciones para ${number}`}
          items={[
            { label: "Ver detalle", icon: Eye, onSelect: () => onOpen(sale) },
            ...(onCancel && !isCancelled
              ? [
                  {
                    label: "Anular comprobante",
                    icon: Ban,
                    isDanger: true,
                    onSelect: () => onCancel(sale),
                  },
                ]
              : []),
          ]}
        />
      </td>
    </tr>
  );
}

/** How much was sold, and what. The components of a combo aren't counted: the combo is. */
function SoldItems({ sale }: { sale: Sale }) {
  const items = (sale.items ?? []).filter((item) => !item.comboParentId);
  const quantity = sumRounded(
    items.map((item) => item.quantity),
    3,
  );
  const names = items.map((item) => item.productName).join(", ");
  return (
    <div title={names}>
      {quantity} {quantity === 1 ? "producto" : "productos"}
      <div className={classNames(styles.soft, styles.names)}>{names ? `(${names})` : "—"}</div>
    </div>
  );
}
