import { Ban } from "lucide-react";
import { useState } from "react";
import { ApprovalCodeField } from "#access/approvals/flow/ApprovalCodeField";
import { useCashierApprovalFlow } from "#access/approvals/flow/useCashierApprovalFlow";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { SummaryLine } from "#cash/SummaryLine";
import type { CashShift } from "#core/db/records/cashShift";
import type { CustomerPayment } from "#core/db/records/customer";
import { lacksDrawer, lacksDrawerText } from "./moneyBackRules";

interface VoidPaymentDialogProps {
  payment: CustomerPayment;
  currentShift: CashShift | null;
  onClose: () => void;
}

/** Takes back a payment that was typed wrongly, or that the customer gets back. */
export function VoidPaymentDialog({ payment, currentShift, onClose }: VoidPaymentDialogProps) {
  const { user } = useSession();
  const [reason, setReason] = useState("");
  const isWithoutDrawer = lacksDrawer(payment.paymentMethod, currentShift);
  const flow = useCashierApprovalFlow({ action: "CANCEL_SALE", prefersCode: true });
  const cancel = useAction(async () => {
    await serviceRegistry.moneyBack.voidPayment({
      payment,
      reason,
      actor: user,
      authorization: flow.authorization(),
      currentShift,
    });
    onClose();
  }, "No se pudo anular el abono.");

  return (
    <FormDialog
      title={`Anular abono de ${payment.customerName}`}
      formName="Anular abono"
      icon={Ban}
      submitLabel="Confirmar anulación"
      isDanger
      canSubmit={flow.mode !== "LOADING" && reason.trim() !== "" && !isWithoutDrawer}
      action={cancel}
      onClose={onClose}
    >
      <dl>
        <SummaryLine label="Abono que se anula" amount={payment.amount} />
      </dl>
      {isWithoutDrawer && <Notice variant="warning">{lacksDrawerText}</Notice>}
      <TextField label="Motivo *" value={reason} onChange={setReason} />
      <Notice>
        Este pago deja de contar para el cliente
        {payment.paymentMethod === "CASH" && " y su efectivo sale de la caja abierta"}. Queda en la
        auditoría con el motivo y quién lo autorizó.
      </Notice>
      {flow.mode === "CODE" && <ApprovalCodeField code={flow.code} onChange={flow.setCode} />}
    </FormDialog>
  );
}
