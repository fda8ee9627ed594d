import { Notice } from "#app/widgets/Notice";
import { displayDate, limaDate } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import type { PurchaseReceipt } from "#core/db/records/purchase";

/** The same document seems to be in stock already, perhaps with a guía that came before it. */
export function SameDocumentNotice({ earlier }: { earlier: PurchaseReceipt | undefined }) {
  if (!earlier) return null;
  const { invoiceNumber, invoice, createdAt, totalAmount } = earlier;
  const isAddedLater = invoice !== undefined && invoice.number !== invoiceNumber;
  return (
    <Notice variant="warning">
      Esta factura ya se registró el {displayDate(limaDate(createdAt))}
      {isAddedLater && ` con la compra ${invoiceNumber}`} por {moneyText(totalAmount)}.{" "}
      {isAddedLater
        ? "Si esto es lo que faltaba llegar de ella, sigue. Si ya entró, el stock sube dos veces."
        : "Si la cargas otra vez, el stock y las compras suben dos veces."}
    </Notice>
  );
}
