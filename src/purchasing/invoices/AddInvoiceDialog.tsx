/*
 * Keeps the number, the date and the total as they are typed, and makes an invoice of them only on
 * saving. Saving checks the total, hands the invoice to the inventory service together with the
 * ids of the receipt and the store, and then closes the dialog. The number and the date are passed
 * on without a check here.
 */
import { FilePlus } from "lucide-react";
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { FieldGrid } from "#app/widgets/Field";
import { FormDialog } from "#app/widgets/FormDialog";
import { MoneyField, TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { amountError } from "#catalog/typedAmountRules";
import { limaDate } from "#core/calendar";
import { parseNumberInput } from "#core/db/money/numbers";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import { CreditNoteNotice } from "#purchasing/reception/CreditNoteNotice";
import { DocumentDateField } from "#purchasing/reception/DocumentDateField";

interface AddInvoiceDialogProps {
  receipt: PurchaseReceipt;
  onClose: () => void;
}

/** The factura of goods that came with a guía: it brings the tax credit, and no goods. */
export function AddInvoiceDialog({ receipt, onClose }: AddInvoiceDialogProps) {
  const { storeId } = useSession();
  const [number, setNumber] = useState("");
  // Starts at today's date in Lima. As a function it runs for the first render alone, so later
  // renders don't work it out again.
  const [date, setDate] = useState(() => limaDate(Date.now()));
  const [total, setTotal] = useState("");
  const save = useAction(async () => {
    // The typed text is checked before it is parsed. A problem is thrown to end the action, so
    // nothing is sent and onClose isn't called.
    const problem = amountError(total);
    if (problem) throw new Error(problem);
    const invoice = { number, date, total: parseNumberInput(total) };
    await serviceRegistry.inventory.addSupplierInvoice(receipt.id, storeId, invoice);
    // Comes after the await, so a refusal by the service leaves the dialog open with what was
    // typed.
    onClose();
  }, "No se pudo agregar la factura.");
  return (
    <FormDialog title="Agregar factura" icon={FilePlus} action={save} onClose={onClose}>
      <p>
        Factura de lo que {receipt.supplierName} trajo con{" "}
        {receipt.invoiceNumber || "otro documento"}. El stock y los costos no cambian.
      </p>
      <TextField
        label="N.° de factura *"
        placeholder="Ej.: F001-000104"
        value={number}
        onChange={setNumber}
      />
      <CreditNoteNotice number={number} />
      <FieldGrid>
        <DocumentDateField value={date} onChange={setDate} />
        <MoneyField
          label="Total con IGV *"
          hint="Si es de varias entregas, su total completo: se suma una sola vez."
          value={total}
          onChange={setTotal}
        />
      </FieldGrid>
    </FormDialog>
  );
}
