import { Trash2 } from "lucide-react";
import { useState } from "react";
import { isManagerRole } from "#admin/staff/roleRules";
import { useSession } from "#app/session";
import { useAction } from "#app/widgets/useAction";
import type { ServiceOrderLine } from "#core/db/records/serviceOrder";
import { PartRefundDialog } from "../outsideParts/PartRefundDialog";
import { ReasonDialog } from "../ReasonDialog";
import { hasApprovedAmount } from "./serviceLineRules";
import type { LineChanges } from "./useLineChanges";

interface VoidPaidPartProps {
  line: ServiceOrderLine;
  changes: LineChanges;
  onClose: () => void;
}

/** Voids a part that the drawer paid: first what became of the money, then the reason where the customer had agreed. */
export function VoidPaidPart({ line, changes, onClose }: VoidPaidPartProps) {
  const { user } = useSession();
  const [isRecovered, setIsRecovered] = useState<boolean | null>(null);
  const answer = useAction(async (isBack: boolean) => {
    if (hasApprovedAmount(line)) return setIsRecovered(isBack);
    await changes.voidPaidPart(line, isBack);
    onClose();
  });

  if (isRecovered === null) {
    return (
      <PartRefundDialog
        title="Anular repuesto"
        line={line}
        hasOpenShift={changes.hasOpenShift}
        answer={answer}
        onClose={onClose}
      />
    );
  }
  return (
    <ReasonDialog
      title="Anular línea"
      icon={Trash2}
      confirmLabel="Anular línea"
      isReasonRequired
      needsSupervisor={!isManagerRole(user.role)}
      onClose={onClose}
      onConfirm={async (given) => {
        await changes.voidPaidPart(line, isRecovered, given);
        onClose();
      }}
    >
      Se anula "{line.description}".{" "}
      {isRecovered ? "El costo vuelve a la caja." : "El dinero del repuesto no vuelve."}
    </ReasonDialog>
  );
}
