import type { PurchaseReceipt } from "#core/db/records/purchase";
import { hasInvoice, hasRuc } from "#purchasing/supplierInvoiceRules";

/** Goods that came in without a factura: nobody can deduct their tax. */
export interface LeftOutPurchases {
  readonly withoutRuc: number;
  /** From a supplier with a RUC, but with a guía, a boleta or no paper at all. */
  readonly withoutInvoice: number;
}

export interface PurchaseChoice {
  readonly declared: readonly PurchaseReceipt[];
  readonly leftOut: LeftOutPurchases;
}

/** Which receipts enter the purchases register. */
export function chooseDeclaredPurchases(receipts: readonly PurchaseReceipt[]): PurchaseChoice {
  const withRuc = receipts.filter(hasRuc);
  const declared = withRuc.filter(hasInvoice);
  return {
    declared,
    leftOut: {
      withoutRuc: receipts.length - withRuc.length,
      withoutInvoice: withRuc.length - declared.length,
    },
  };
}

/** Null when every purchase is in the register. */
export function leftOutText({ withoutRuc, withoutInvoice }: LeftOutPurchases): string | null {
  const count = withoutRuc + withoutInvoice;
  if (count === 0) return null;
  const reasons = [
    ...(withoutRuc > 0 ? [`${withoutRuc} sin RUC válido del proveedor`] : []),
    ...(withoutInvoice > 0 ? [`${withoutInvoice} sin número de factura`] : []),
  ].join(" y ");
  return count === 1
    ? `1 compra del mes no entra en el registro ni da crédito fiscal: ${reasons}.`
    : `${count} compras del mes no entran en el registro ni dan crédito fiscal: ${reasons}.`;
}
