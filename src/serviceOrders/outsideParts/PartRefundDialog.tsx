import { Undo2 } from "lucide-react";
import { useId } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import type { Action } from "#app/widgets/useAction";
import { formatMoney } from "#core/db/money/cents";
import type { ServiceOrderLine } from "#core/db/records/serviceOrder";

interface PartRefundDialogProps {
  title: string;
  line: ServiceOrderLine;
  hasOpenShift: boolean;
  /** Gets whether the money is back. */
  answer: Action<[boolean]>;
  onClose: () => void;
}

/** The drawer paid for a part that isn't wanted any more: is its money back? */
export function PartRefundDialog(props: PartRefundDialogProps) {
  const { title, line, hasOpenShift, answer, onClose } = props;
  const paid = formatMoney(line.partPurchase?.amountCents ?? 0);
  return (
    <ModalShell
      id={useId()}
      title={title}
      icon={Undo2}
      onClose={onClose}
      isBusy={answer.isRunning}
      footer={
        <>
          {answer.error && <Notice variant="danger">{answer.error}</Notice>}
          <ActionButton
            label="No"
            variant="secondary"
            isBusy={answer.isRunning}
            onClick={() => answer.run(false)}
          />
          <ActionButton
            label="Sí, vuelve a la caja"
            disabled={!hasOpenShift}
            isBusy={answer.isRunning}
            onClick={() => answer.run(true)}
          />
        </>
      }
    >
      <p>
        "{line.description}" se pagó con {paid} de la caja. ¿Te devolvieron el dinero del repuesto?
      </p>
      {!hasOpenShift && <p>Para devolverlo a la caja, abre la caja en este equipo.</p>}
    </ModalShell>
  );
}
