import { Notice } from "#app/widgets/Notice";
import { isLikeCreditNote } from "../supplierInvoiceRules";

/** A credit note takes goods or money back: as a purchase it would add both. */
export const CreditNoteNotice = ({ number }: { number: string }) =>
  isLikeCreditNote(number) && (
    <Notice variant="warning">
      ¿Dice «Nota de crédito» en el papel? Entonces no trae mercadería: no la registres aquí y
      entrégasela a tu contador.
    </Notice>
  );
