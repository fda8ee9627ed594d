import type { Soles } from "#core/db/money/cents";
import { defaultIgvRate } from "#core/db/money/igv";
import type { CustomerId, IsoTime, SaleId, ShiftId, TenantId, UserId } from "#core/db/records/ids";
import type {
  Currency,
  CustomerDocumentType,
  DocumentType,
  Sale,
  SaleItem,
  SalePayment,
} from "#core/db/records/sale";
import { generateUuid } from "#core/uuid";
import { type CartLine, lineStockUnits, lineUnitPrice } from "./cartRules";
import { computeSaleTotals } from "./saleTaxRules";

/** The lines of a sale, one for each line of the cart. */
export const buildSaleItems = (saleId: SaleId, lines: readonly CartLine[]): SaleItem[] =>
  lines.map((line) => {
    const { product, packaging, quantity, subtotal, discount, isService } = line;
    return {
      id: generateUuid(),
      saleId,
      productId: product.id,
      productName: product.name,
      quantity,
      unitPrice: lineUnitPrice(line),
      subtotal,
      ...(discount && discount > 0 && { discount }),
      ...(product.isMenuItem && { noStock: true }),
      ...(isService && { isService }),
      ...(product.sunatProductCode && { sunatProductCode: product.sunatProductCode }),
      ...(packaging && {
        packagingId: packaging.id,
        packagingName: packaging.name,
        unitsPerPackage: packaging.unitsPerPackage,
        stockUnits: lineStockUnits(line),
      }),
    };
  });

/** How a sale was paid, as the checkout worked it out. */
export interface CurrencyDetails {
  readonly currency: Currency;
  /** Soles per dollar. */
  readonly exchangeRate: number;
  readonly amountPaidUSD?: number;
  readonly amountPaidPEN?: Soles;
  readonly changeUSD?: number;
  readonly changePEN?: Soles;
}

export interface SaleRecordInput {
  readonly saleId: SaleId;
  readonly targetTenantId: TenantId;
  readonly shiftId: ShiftId | null;
  readonly cashierId: UserId;
  readonly cashierName: string;
  readonly customerId?: CustomerId | null | undefined;
  readonly customerDoc?: string | undefined;
  readonly customerDocType?: CustomerDocumentType | undefined;
  readonly customerName?: string | undefined;
  readonly documentType: DocumentType;
  /** Only a preview: storing the sale gives it its number. */
  readonly series: string;
  readonly correlative: number;
  readonly method: Sale["paymentMethod"];
  /** Empty or absent: all of it was paid by `method`. */
  readonly payments?: readonly SalePayment[] | undefined;
  readonly currencyDetails?: CurrencyDetails | undefined;
  readonly change?: Soles | undefined;
  /** The IGV percentage of today in Lima. */
  readonly igvRate?: string | undefined;
  readonly now: IsoTime;
}

/** The record of a sale that is about to be stored. Its electronic fields are added afterwards. */
export function buildSaleRecord(input: SaleRecordInput, items: readonly SaleItem[]): Sale {
  const { customerDoc, customerDocType, customerName, currencyDetails: paid } = input;
  const igvRate = input.igvRate ?? defaultIgvRate;
  const { subtotalAmount, taxAmount, totalAmount } = computeSaleTotals(items, igvRate);
  const changePEN =
    paid?.changePEN ?? (input.change && input.change > 0 ? input.change : undefined);
  return {
    id: input.saleId,
    tenantId: input.targetTenantId,
    shiftId: input.shiftId,
    cashierId: input.cashierId,
    cashierName: input.cashierName,
    customerId: input.customerId || null,
    documentType: input.documentType,
    series: input.series,
    correlative: input.correlative,
    subtotalAmount,
    taxAmount,
    totalAmount,
    igvRate,
    paymentMethod: input.method,
    payments: input.payments?.length ? input.payments : [singlePayment(input.method, totalAmount)],
    ...(customerDoc && { customerDocumentNumber: customerDoc }),
    ...(customerDoc && customerDocType && { customerDocumentType: customerDocType }),
    ...(customerName && { customerBusinessName: customerName }),
    status: "COMPLETED",
    isOfflineSynced: false,
    createdAt: input.now,
    items,
    currency: paid?.currency ?? "PEN",
    exchangeRate: paid?.exchangeRate || 1,
    ...(paid?.amountPaidUSD !== undefined && { amountPaidUSD: paid.amountPaidUSD }),
    ...(paid?.amountPaidPEN !== undefined && { amountPaidPEN: paid.amountPaidPEN }),
    ...(paid?.changeUSD !== undefined && { changeUSD: paid.changeUSD }),
    ...(changePEN !== undefined && { changePEN }),
  };
}

const singlePayment = (method: Sale["paymentMethod"], amount: Soles): SalePayment => ({
  id: generateUuid(),
  method: method === "MIXED" ? "CASH" : method,
  amount,
});
