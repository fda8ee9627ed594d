import { ShoppingBag } from "lucide-react";
import { useState } from "react";
import { ManagerFields } from "#access/approvals/managerGate/ManagerFields";
import { useManagerGate } from "#access/approvals/managerGate/useManagerGate";
import { isManagerRole } from "#admin/staff/roleRules";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { MoneyField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { formatCents, formatMoney } from "#core/db/money/cents";
import type { CashShift } from "#core/db/records/cashShift";
import type { ServiceOrderLine } from "#core/db/records/serviceOrder";
import { lineCostCents } from "../lines/partCostRules";
import { PartPaidWithChooser } from "./PartPaidWithChooser";
import { isAboveBudgetedCost, partCostInput } from "./partPurchaseRules";
import { usePartPayment } from "./usePartPayment";
import { usePayPart } from "./usePayPart";

interface PartPurchaseDialogProps {
  line: ServiceOrderLine;
  currentShift: CashShift | null;
  onPaid: () => void;
  onClose: () => void;
  /** The charge goes on although nobody has bought the part yet. */
  onSkip?: (() => void) | undefined;
}

/** A part from outside was bought: what it cost, and whose money it was. */
export function PartPurchaseDialog(props: PartPurchaseDialogProps) {
  const { line, currentShift, onPaid, onClose, onSkip } = props;
  const { hasOpenShift, payPart } = usePayPart(currentShift);
  const { user } = useSession();
  const [costText, setCostText] = useState(() => formatCents(lineCostCents(line)));
  const payment = usePartPayment({
    initial: hasOpenShift ? "CASH_DRAWER" : "OWN_MONEY",
    hasOpenShift,
  });
  // Cash from the drawer has its own approval.
  const needsManager =
    !isManagerRole(user.role) &&
    payment.paidWith !== "CASH_DRAWER" &&
    isAboveBudgetedCost(line, costText);
  const gate = useManagerGate(needsManager);
  const save = useAction(async () => {
    const choice = payment.choice();
    const cost = partCostInput(costText);
    const authorizedBy = needsManager ? await gate.authorize() : undefined;
    await payPart(line.id, choice, cost, authorizedBy);
    onPaid();
  });

  return (
    <FormDialog
      title="Ya lo compré"
      icon={ShoppingBag}
      submitLabel="Guardar"
      action={save}
      onClose={onClose}
      otherActions={
        onSkip && (
          <ActionButton
            label="Aún no lo compro"
            variant="secondary"
            isBusy={save.isRunning}
            onClick={onSkip}
          />
        )
      }
    >
      <p>{line.description}</p>
      <MoneyField
        label="Cuánto te costó (S/)"
        value={costText}
        onChange={(text) => {
          setCostText(text);
          save.clearError();
        }}
      />
      <PartPaidWithChooser payment={payment} options={["CASH_DRAWER", "DIGITAL", "OWN_MONEY"]} />
      {needsManager && (
        <>
          <Notice variant="warning">
            Cuesta más de lo presupuestado ({formatMoney(lineCostCents(line))}). Un encargado debe
            autorizarlo.
          </Notice>
          <ManagerFields gate={gate} label="Encargado que autoriza" />
        </>
      )}
    </FormDialog>
  );
}
