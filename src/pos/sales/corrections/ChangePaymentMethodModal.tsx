import { Wallet } from "lucide-react";
import { useState } from "react";
import type { Authorization } from "#access/approvals/approvalRules";
import { ApprovalRequestSentPanel } from "#access/approvals/flow/ApprovalRequestSentPanel";
import { CashierApprovalSection } from "#access/approvals/flow/CashierApprovalSection";
import { useCashierApprovalFlow } from "#access/approvals/flow/useCashierApprovalFlow";
import { ChoiceField } from "#app/widgets/ChoiceField";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { moneyText } from "#core/db/money/soles";
import type { DeviceId, SaleId } from "#core/db/records/ids";
import type { PaymentMethod, Sale } from "#core/db/records/sale";
import { paymentMethodLabels, saleNumber } from "../saleTextRules";
import { checkPaymentChange, paidByLabel, paymentChangeText } from "./correctionRules";

interface ChangePaymentMethodModalProps extends ChangePaymentFormProps {
  isOpen: boolean;
  sale: Sale | null;
}

/** Corrects how a sale was paid, or asks an administrator for it. */
export function ChangePaymentMethodModal(props: ChangePaymentMethodModalProps) {
  const { isOpen, sale, ...rest } = props;
  return isOpen && sale && <ChangePaymentForm sale={sale} {...rest} />;
}

interface ChangePaymentFormProps {
  /** This register. */
  terminalId: DeviceId;
  onClose: () => void;
  /** Corrects the payment and closes the dialog; a failure is shown here. */
  onConfirmChange: (
    saleId: SaleId,
    newMethod: PaymentMethod,
    reason: string,
    authorization: Authorization | undefined,
  ) => Promise<void>;
}

const choices = [
  {
    value: "CASH",
    label: "Efectivo",
    detail: "Dinero físico en monedas y billetes en gaveta",
  },
  {
    value: "YAPE",
    label: "Yape",
    detail: "Billetera digital a número de celular / QR",
  },
  {
    value: "CARD",
    label: "Tarjeta (POS)",
    detail: "Voucher de terminal POS físico (Izipay/Niubiz)",
  },
  {
    value: "TRANSFER",
    label: "Transferencia",
    detail: "Dólares que llegaron a la cuenta del banco (Zelle)",
  },
] as const satisfies readonly {
  value: PaymentMethod;
  label: string;
  detail: string;
}[];

/** Only dollars are charged by transfer. */
const choicesFor = ({ currency }: Sale) =>
  choices.filter(({ value }) => value !== "TRANSFER" || currency === "USD");

/** The slip that happens most. Any other reason has to be written: it is kept for whoever checks the drawer. */
const usualReason = (oldMethod: Sale["paymentMethod"], newMethod: PaymentMethod): string =>
  oldMethod === "CASH" && newMethod === "YAPE"
    ? "Cliente pagó con Yape pero se marcó Efectivo por error"
    : "";

function ChangePaymentForm(props: ChangePaymentFormProps & { sale: Sale }) {
  const { sale, terminalId, onClose, onConfirmChange } = props;
  const [newMethod, setNewMethod] = useState<PaymentMethod>(
    sale.paymentMethod === "YAPE" ? "CASH" : "YAPE",
  );
  const [typedReason, setReason] = useState<string | null>(null);
  const reason = typedReason ?? usualReason(sale.paymentMethod, newMethod);
  const flow = useCashierApprovalFlow({ action: "CHANGE_PAYMENT", terminalId });
  const number = saleNumber(sale);
  const total = moneyText(sale.totalAmount);
  const oldLabel = paidByLabel(sale);
  const newLabel = paymentMethodLabels[newMethod];

  const change = useAction(async () => {
    checkPaymentChange(sale, { newMethod, reason });
    const givenReason = reason.trim();
    const request = {
      payload: { saleId: sale.id, newMethod },
      summary: `${number}: ${oldLabel} a ${newLabel} por ${total}`,
      reason: givenReason,
    };
    await flow.submit(request, (authorization) =>
      onConfirmChange(sale.id, newMethod, givenReason, authorization),
    );
  });

  if (flow.requestId) return <ApprovalRequestSentPanel onClose={onClose} />;
  return (
    <FormDialog
      title="Corregir Método de Pago"
      icon={Wallet}
      submitLabel={flow.mode === "REQUEST" ? "Enviar solicitud" : "Confirmar Corrección"}
      canSubmit={flow.mode !== "LOADING"}
      action={change}
      onClose={onClose}
    >
      <div>
        <p>
          Ticket: <strong>{number}</strong> · {total}
        </p>
        <p>
          Método registrado actualmente: <strong>{oldLabel}</strong>
        </p>
      </div>
      <ChoiceField
        label="Selecciona el Método de Pago Correcto:"
        options={choicesFor(sale)}
        value={newMethod}
        onChange={(method) => {
          setNewMethod(method);
          change.clearError();
        }}
      />
      <TextField
        label="Motivo Obligatorio del Cambio *"
        placeholder="Ej: Cliente pagó con Yape pero se marcó Efectivo..."
        value={reason}
        onChange={(text) => {
          setReason(text);
          change.clearError();
        }}
      />
      <Notice>
        <strong>Ajuste automático de caja:</strong> {paymentChangeText(sale, newMethod)}, cuadrando
        la gaveta y los canales digitales.
      </Notice>
      <CashierApprovalSection flow={flow} />
    </FormDialog>
  );
}
