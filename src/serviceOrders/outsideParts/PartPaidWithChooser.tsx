import { ApprovalCodeField } from "#access/approvals/flow/ApprovalCodeField";
import { ChipField } from "#app/widgets/ChipField";
import { Notice } from "#app/widgets/Notice";
import type { PartPaidWith } from "#core/db/records/serviceOrder";
import { partPaidWithLabels, partPaidWithOptions } from "./partPurchaseRules";
import type { PartPaymentEntry } from "./usePartPayment";

interface PartPaidWithChooserProps {
  payment: PartPaymentEntry;
  options?: readonly PartPaidWith[];
}

/** Whose money bought the part. Cash from the drawer may need an administrator's code. */
export function PartPaidWithChooser(props: PartPaidWithChooserProps) {
  const { payment, options = partPaidWithOptions } = props;
  const { paidWith, setPaidWith, hasOpenShift, flow } = payment;
  const isFromDrawer = paidWith === "CASH_DRAWER";
  return (
    <>
      <ChipField
        label="Lo pagaste con"
        options={options.map((value) => ({ value, label: partPaidWithLabels[value] }))}
        value={paidWith}
        onChange={setPaidWith}
      />
      {isFromDrawer && !hasOpenShift && (
        <Notice variant="warning">
          Abre la caja en este equipo para pagar con efectivo del cajón.
        </Notice>
      )}
      {isFromDrawer && hasOpenShift && flow.mode === "CODE" && (
        <ApprovalCodeField
          hint="Para sacar efectivo de la caja"
          code={flow.code}
          onChange={flow.setCode}
        />
      )}
    </>
  );
}
