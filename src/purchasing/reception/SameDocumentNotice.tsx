import { Notice } from "#app/widgets/Notice";
import { displayDate, limaDate } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import type { PurchaseReceipt } from "#core/db/records/purchase";

/** The same document seems to be in stock already. */
export const SameDocumentNotice = ({ earlier }: { earlier: PurchaseReceipt | undefined }) =>
  earlier && (
    <Notice variant="warning">
      Esta factura ya se registró el {displayDate(limaDate(earlier.createdAt))} por{" "}
      {moneyText(earlier.totalAmount)}. Si la cargas otra vez, el stock y las compras suben dos
      veces.
    </Notice>
  );
