import { Undo2 } from "lucide-react";
import { useState } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { useAction } from "#app/widgets/useAction";
import { formatMoney } from "#core/db/money/cents";
import type { CashShift } from "#core/db/records/cashShift";
import type { ServiceOrderDetailData } from "../detail/useServiceOrderDetail";
import { PartRefundDialog } from "./PartRefundDialog";
import { type StrayPartPayment, strayPartPayments, strayPaymentText } from "./strayPaymentRules";
import { usePayPart } from "./usePayPart";

interface StrayPartPaymentsProps {
  detail: ServiceOrderDetailData;
  currentShift: CashShift | null;
}

/** Cash that drawers paid for parts in vain, until somebody says where it is. */
export function StrayPartPayments({ detail, currentShift }: StrayPartPaymentsProps) {
  const { order, lines, partMovements } = detail;
  const { isReadOnly } = useSession();
  const [settled, setSettled] = useState<StrayPartPayment | null>(null);
  const close = () => setSettled(null);

  return (
    <>
      {strayPartPayments(order, lines, partMovements).map((payment) => (
        <Notice
          key={`${payment.kind} ${payment.line.id}`}
          variant="warning"
          action={
            !isReadOnly && (
              <ActionButton
                label={payment.kind === "VOIDED" ? "Indicar" : "Registrar entrada"}
                variant="secondary"
                size="sm"
                onClick={() => setSettled(payment)}
              />
            )
          }
        >
          {strayPaymentText(payment)}
        </Notice>
      ))}
      {settled && <SettleDialog payment={settled} currentShift={currentShift} onClose={close} />}
    </>
  );
}

interface SettleDialogProps {
  payment: StrayPartPayment;
  currentShift: CashShift | null;
  onClose: () => void;
}

function SettleDialog({ payment, currentShift, onClose }: SettleDialogProps) {
  const { hasOpenShift, settleStrayPayment } = usePayPart(currentShift);
  const { line } = payment;
  const answer = useAction(async (isRecovered: boolean) => {
    await settleStrayPayment(payment, isRecovered);
    onClose();
  });

  if (payment.kind === "VOIDED") {
    return (
      <PartRefundDialog
        title="Repuesto anulado"
        line={line}
        hasOpenShift={hasOpenShift}
        answer={answer}
        onClose={onClose}
      />
    );
  }
  return (
    <FormDialog
      title="Devolver a la caja"
      icon={Undo2}
      submitLabel="Registrar entrada"
      canSubmit={hasOpenShift}
      action={{ ...answer, run: () => answer.run(true) }}
      onClose={onClose}
    >
      <p>
        Entran {formatMoney(payment.amountCents)} a la caja de este equipo: es lo que sobra de "
        {line.description}".
      </p>
      {!hasOpenShift && <p>Para devolverlo a la caja, abre la caja en este equipo.</p>}
    </FormDialog>
  );
}
