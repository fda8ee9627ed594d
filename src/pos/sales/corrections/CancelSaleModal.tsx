import { Ban } from "lucide-react";
import { useState } from "react";
import type { Authorization } from "#access/approvals/approvalRules";
import { ApprovalRequestSentPanel } from "#access/approvals/flow/ApprovalRequestSentPanel";
import { CashierApprovalSection } from "#access/approvals/flow/CashierApprovalSection";
import { useCashierApprovalFlow } from "#access/approvals/flow/useCashierApprovalFlow";
import { serviceRegistry } from "#app/serviceRegistry";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { SelectField } from "#app/widgets/SelectField";
import { TextareaField } from "#app/widgets/TextareaField";
import { useAction } from "#app/widgets/useAction";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { hasCash } from "#cash/refundMovementRules";
import { affectsStock, packagedLineName } from "#catalog/saleLineRules";
import { moneyText } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import type { DeviceId, SaleId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { saleCreditAmount } from "#customers/ledger/ledgerRules";
import { shiftPaymentSplit } from "../paymentSplitRules";
import { saleNumber } from "../saleTextRules";
import styles from "./CancelSaleModal.module.css";
import { checkCancellation, dollarRefundText, paidPartsText } from "./correctionRules";

interface CancelSaleModalProps extends CancelSaleFormProps {
  isOpen: boolean;
  sale: Sale | null;
}

/** Takes a sale back, or asks an administrator for it. */
export function CancelSaleModal({ isOpen, sale, ...props }: CancelSaleModalProps) {
  return isOpen && sale && <CancelSaleForm sale={sale} {...props} />;
}

interface CancelSaleFormProps {
  /** This register. */
  terminalId: DeviceId;
  /** The one that is open here: it pays the money back. */
  drawer: CashShift | null;
  onClose: () => void;
  /** Cancels the sale and closes the dialog; a failure is shown here. */
  onConfirmCancel: (
    saleId: SaleId,
    reason: string,
    authorization: Authorization | undefined,
  ) => Promise<void>;
}

const otherReason = "Otro motivo (especificar)";
const reasons = [
  "Cliente canceló el pedido / desistió",
  "Error del cajero en cantidad o producto",
  "Error en el método de pago seleccionado",
  "Producto en mal estado o defectuoso",
  otherReason,
] as const;

function CancelSaleForm({ sale, ...props }: CancelSaleFormProps & { sale: Sale }) {
  const { terminalId, drawer, onClose, onConfirmCancel } = props;
  const [reason, setReason] = useState<(typeof reasons)[number]>(reasons[0]);
  const [details, setDetails] = useState("");
  const flow = useCashierApprovalFlow({ action: "CANCEL_SALE", terminalId });
  const number = saleNumber(sale);
  const total = moneyText(sale.totalAmount);
  const isOtherPayer = drawer?.id !== sale.shiftId && hasCash(shiftPaymentSplit(sale));
  const holder = useLiveQuery(
    async () => drawer ?? serviceRegistry.saleCorrections.findHolder(sale),
    [drawer, sale],
  );
  const dollarRefund = dollarRefundText(sale);
  const returned = (sale.items ?? []).filter(affectsStock);

  const cancel = useAction(async () => {
    const given = [reason === otherReason ? "" : reason, details.trim()];
    const fullReason = given.filter(Boolean).join(" — ");
    checkCancellation({ reason: fullReason });
    const request = {
      payload: { saleId: sale.id },
      summary: `Anular ${number} por ${total}`,
      reason: fullReason,
    };
    await flow.submit(request, (authorization) =>
      onConfirmCancel(sale.id, fullReason, authorization),
    );
  });

  if (flow.requestId) return <ApprovalRequestSentPanel onClose={onClose} />;
  return (
    <FormDialog
      title="Anular Venta & Devolver Stock"
      icon={Ban}
      submitLabel={flow.mode === "REQUEST" ? "Enviar solicitud" : "Confirmar Anulación"}
      isDanger={flow.mode !== "REQUEST"}
      canSubmit={flow.mode !== "LOADING"}
      action={cancel}
      onClose={onClose}
    >
      <dl className={styles.summary}>
        <div>
          <dt>Ticket:</dt>
          <dd>{number}</dd>
        </div>
        <div>
          <dt>Monto total a revertir:</dt>
          <dd className={styles.total}>{total}</dd>
        </div>
        <div>
          <dt>Método de cobro original:</dt>
          <dd>{paidPartsText(sale)}</dd>
        </div>
        {returned.length > 0 && (
          <div className={styles.products}>
            <dt>Productos que regresarán al inventario:</dt>
            {returned.map((item) => (
              <dd key={item.id}>
                {item.quantity}x {packagedLineName(item)} ({moneyText(item.subtotal)})
              </dd>
            ))}
          </div>
        )}
      </dl>
      <SelectField
        label="Motivo Obligatorio de la Anulación *"
        options={reasons.map((text) => ({ value: text, label: text }))}
        value={reason}
        onChange={setReason}
      />
      <TextareaField
        label="Detalles"
        isLabelHidden
        rows={2}
        placeholder="Detalles adicionales de la anulación para auditoría..."
        value={details}
        onChange={(text) => {
          setDetails(text);
          cancel.clearError();
        }}
      />
      <Notice>
        Esta accion devuelve el stock, resta el dinero del turno y queda en la auditoria con el
        motivo y quien la autorizo.
      </Notice>
      {isOtherPayer && holder && (
        <Notice variant="warning">
          El efectivo se descuenta de{" "}
          {holder.status === "CLOSED"
            ? `${holder.terminalName}, en la próxima apertura`
            : `la caja de ${holder.cashierName}`}
          : de ahí debe salir lo que se devuelve.
        </Notice>
      )}
      {dollarRefund && <Notice variant="warning">{dollarRefund}</Notice>}
      {saleCreditAmount(sale) > 0 && (
        <Notice variant="warning">
          Lo que el cliente ya pagó de este fiado queda a su favor: devuélveselo en el historial de
          Fiados.
        </Notice>
      )}
      <CashierApprovalSection flow={flow} />
    </FormDialog>
  );
}
