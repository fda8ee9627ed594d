/*
 * Shows the one dialog that is open over the lines of an order and turns its result into a change.
 * The parent holds which dialog it is; a step that needs approval swaps it for another through
 * onOpen, carrying along what was entered. Changes are either awaited, so that a failure leaves
 * the dialog open, or handed to a runner after the dialog has closed. Managers skip the approval
 * dialogs, and others meet them when an approved amount would fall.
 */
import { Trash2 } from "lucide-react";
import { isManagerRole } from "#admin/staff/roleRules";
import { useSession } from "#app/session";
import type { CashShift } from "#core/db/records/cashShift";
import type { Product } from "#core/db/records/product";
import type { ServiceOrderLine } from "#core/db/records/serviceOrder";
import type { ServiceOrderDetailData } from "../detail/useServiceOrderDetail";
import { lineFormFromLine } from "../lineEditor/lineFormRules";
import { ServiceLineEditor } from "../lineEditor/ServiceLineEditor";
import { PartPurchaseDialog } from "../outsideParts/PartPurchaseDialog";
import { isPaidFromDrawer } from "../outsideParts/partPurchaseRules";
import type { PartPaymentChoice } from "../outsideParts/usePartPayment";
import { ReasonDialog } from "../ReasonDialog";
import { changedDiscounts, discountsBreakApproval } from "./lineDiscountRules";
import { correctionNotice } from "./lineTextRules";
import { ServiceDiscountDialog } from "./ServiceDiscountDialog";
import type { LineDiscounts } from "./serviceLineChangeRules";
import {
  hasApprovedAmount,
  isBelowApprovedAmount,
  type ServiceLineFields,
} from "./serviceLineRules";
import type { LineChanges } from "./useLineChanges";
import { VoidPaidPart } from "./VoidPaidPart";

/** What is being done to the lines. */
export type LineDialog =
  | { readonly kind: "ADD" | "DISCOUNT" }
  | { readonly kind: "EDIT" | "VOID" | "PAY_PART"; readonly line: ServiceOrderLine }
  /** A manager has to allow that an amount falls which the customer has approved. */
  | {
      readonly kind: "LOWER_LINE";
      readonly line: ServiceOrderLine;
      /**
       * The validated correction travels with the dialog, so it can be applied after approval
       * without the editor.
       */
      readonly fields: ServiceLineFields;
    }
  | { readonly kind: "LOWER_BY_DISCOUNT"; readonly discounts: LineDiscounts };

interface LineDialogsProps {
  dialog: LineDialog;
  detail: ServiceOrderDetailData;
  products: readonly Product[];
  currentShift: CashShift | null;
  changes: LineChanges;
  /**
   * Replaces the current dialog, which is how a correction or discount moves on to its approval.
   */
  onOpen: (dialog: LineDialog) => void;
  onClose: () => void;
}

export function LineDialogs(props: LineDialogsProps) {
  const { dialog, detail, products, currentShift, changes, onOpen, onClose } = props;
  const { order, lines } = detail;
  const { user } = useSession();
  const isManager = isManagerRole(user.role);
  /** The work can begin while the dialog is open: then a manager has to allow what needed nobody before. */
  const now = (line: ServiceOrderLine) => lines.find(({ id }) => id === line.id) ?? line;

  // A part paid from the drawer closes the editor first and runs on its own afterwards. The other
  // ways are awaited: if adding fails, the error reaches the editor, which stays open with what
  // was typed.
  async function add(fields: ServiceLineFields, choice?: PartPaymentChoice) {
    if (choice?.paidWith === "CASH_DRAWER") {
      onClose();
      void changes.later.run(() => changes.addFromDrawer(fields, choice));
    } else {
      await changes.add(fields, choice?.paidWith);
      onClose();
    }
  }

  async function correct(line: ServiceOrderLine, fields: ServiceLineFields) {
    // The comparison uses the line as it is at the moment of saving, since its approved amount may
    // have changed while the editor was open.
    if (!isManager && isBelowApprovedAmount(line, fields)) {
      onOpen({ kind: "LOWER_LINE", line, fields });
    } else {
      // The change goes to the stored line's id, not to the new id the editor put into the fields.
      // Closing comes last, so a failure keeps the editor open.
      await changes.replace(line.id, fields);
      onClose();
    }
  }

  // Asks for approval before anything closes or runs. Afterwards the dialog closes at once, and
  // nothing is run if no discount differs from what the lines have.
  function discount(discounts: LineDiscounts) {
    if (!isManager && discountsBreakApproval(lines, discounts)) {
      onOpen({ kind: "LOWER_BY_DISCOUNT", discounts });
      return;
    }
    onClose();
    if (changedDiscounts(lines, discounts).length > 0) {
      void changes.later.run(() => changes.discount(discounts));
    }
  }

  switch (dialog.kind) {
    case "ADD":
      return (
        <ServiceLineEditor
          products={products}
          part={{ status: order.status, hasOpenShift: changes.hasOpenShift }}
          onSave={add}
          onClose={onClose}
        />
      );
    // The form and notice come from the line as it was opened, but the save looks it up again in
    // the current lines.
    case "EDIT":
      return (
        <ServiceLineEditor
          products={products}
          initial={lineFormFromLine(dialog.line)}
          notice={correctionNotice(dialog.line, isPaidFromDrawer(dialog.line))}
          onSave={(fields) => correct(now(dialog.line), fields)}
          onClose={onClose}
        />
      );
    case "LOWER_LINE":
      return (
        <ReasonDialog
          title="Bajar un precio aprobado"
          confirmLabel="Autorizar cambio"
          isReasonRequired
          needsSupervisor
          onClose={onClose}
          onConfirm={async (given) => {
            // Whatever the reason dialog collected goes along with the change, and the dialog
            // closes only when the change has succeeded.
            await changes.replace(dialog.line.id, dialog.fields, given);
            onClose();
          }}
        >
          Con este cambio en "{dialog.line.description}" baja un monto que el cliente ya aprobó. Un
          encargado debe autorizarlo.
        </ReasonDialog>
      );
    // The line is looked up on each render, so a change in the order can alter which dialog
    // appears and what it demands.
    case "VOID": {
      const line = now(dialog.line);
      // A part paid out of the drawer has its own dialog for voiding.
      if (isPaidFromDrawer(line)) {
        return <VoidPaidPart line={line} changes={changes} onClose={onClose} />;
      }
      // An approved amount demands a reason from everybody, but a supervisor only from those who
      // aren't managers. A line without one can be voided without either.
      return (
        <ReasonDialog
          title="Anular línea"
          icon={Trash2}
          confirmLabel="Anular línea"
          isReasonRequired={hasApprovedAmount(line)}
          needsSupervisor={hasApprovedAmount(line) && !isManager}
          onClose={onClose}
          onConfirm={async (given) => {
            await changes.voidLine(line.id, given);
            onClose();
          }}
        >
          Se anula "{line.description}". Queda en la orden como anulada.
        </ReasonDialog>
      );
    }
    // Paying and cancelling both end in closing; the purchase dialog is given the current shift,
    // which may be null.
    case "PAY_PART":
      return (
        <PartPurchaseDialog
          line={dialog.line}
          currentShift={currentShift}
          onPaid={onClose}
          onClose={onClose}
        />
      );
    case "DISCOUNT":
      return <ServiceDiscountDialog lines={lines} onApply={discount} onClose={onClose} />;
    case "LOWER_BY_DISCOUNT":
      return (
        <ReasonDialog
          title="Bajar un precio aprobado"
          confirmLabel="Autorizar descuento"
          isReasonRequired
          needsSupervisor
          onClose={onClose}
          onConfirm={async (given) => {
            // Awaited here, unlike a discount that needs no approval, so a failure leaves this
            // dialog open.
            await changes.discount(dialog.discounts, given);
            onClose();
          }}
        >
          Este descuento baja un monto que el cliente ya aprobó. Un encargado debe autorizarlo.
        </ReasonDialog>
      );
  }
}
