import type { LocalDatabase } from "#core/db/localDatabase";
import { sumSoles } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import type { CustomerId, TenantId } from "#core/db/records/ids";
import type { CustomerDocumentType, DocumentType, Sale, SalePayment } from "#core/db/records/sale";
import type { User } from "#core/db/records/user";
import { generateUuid } from "#core/uuid";
import type { DeviceSigner } from "#einvoice/deviceSigner";
import type { DocumentIssuer } from "#einvoice/documentIssuer";
import { todayIgvRate } from "#einvoice/igvScheduleRules";
import type { SunatLoop } from "#einvoice/sending/sunatLoop";
import type { CartLine } from "#pos/sales/cartRules";
import { sumLineDiscounts } from "#pos/sales/discountRules";
import { buildSaleItems, buildSaleRecord, type CurrencyDetails } from "#pos/sales/posSaleBuilder";
import type { SaleTransactionRequest } from "#pos/sales/saleRequestRules";
import type { SalesService, StoredSale } from "#pos/sales/salesService";
import { isNegativeStockBlocked } from "#stock/negativeStockRules";
import { MissingProductError } from "#stock/saleStock";
import { freeThroughDiscountText } from "../discount/ticketDiscountRules";
import { totalInCurrency, validateCheckoutPayment } from "./checkoutRules";

/** What the checkout hands over once the payment is complete. */
export interface ConfirmedPayment {
  readonly method: Sale["paymentMethod"];
  /** In the currency of the checkout, like the amounts of the payments. */
  readonly change: number;
  readonly payments: readonly SalePayment[];
  readonly currencyDetails: CurrencyDetails;
  readonly documentType: DocumentType;
  readonly customerId: CustomerId | null;
  readonly customerDoc?: string | undefined;
  readonly customerDocType?: CustomerDocumentType | undefined;
  readonly customerName?: string | undefined;
}

export interface Charge {
  readonly storeId: TenantId;
  readonly lines: readonly CartLine[];
  readonly payment: ConfirmedPayment;
  readonly shift: CashShift;
  readonly user: User;
  /** Stores the sale. Whoever charges an account gives its own: sale and account are then stored together. */
  readonly onProcessSale?: ProcessSale | undefined;
}

export type ProcessSale = (request: SaleTransactionRequest) => Promise<StoredSale>;

/** The one road from a confirmed payment to a stored sale. */
export class ChargeService {
  constructor(
    private readonly db: LocalDatabase,
    private readonly sales: SalesService,
    private readonly issuer: DocumentIssuer,
    private readonly signer: Pick<DeviceSigner, "signSaleOnDevice">,
    private readonly sunatLoop: Pick<SunatLoop, "notify">,
  ) {}

  /** Throws only while nothing is stored. The sale it gives back is the one to print. */
  async charge({ storeId, lines, payment, shift, user, ...charge }: Charge): Promise<Sale> {
    const processSale =
      charge.onProcessSale ?? ((request) => this.sales.processSaleTransaction(request));
    checkPayment(lines, payment);
    const saleId = generateUuid();
    const now = new Date().toISOString();
    const { documentType } = payment;
    // Read here: the screen may have started before the store's record arrived.
    const store = await this.db.tenants.get(storeId);
    const preview = await this.sales.getNextCorrelative(storeId, documentType);
    const draft = buildSaleRecord(
      {
        ...payment,
        ...preview,
        saleId,
        targetTenantId: storeId,
        shiftId: shift.id,
        cashierId: user.id,
        cashierName: user.name,
        igvRate: todayIgvRate(store?.igvSchedule, now),
        now,
      },
      buildSaleItems(saleId, lines),
    );
    const request = {
      sale: await this.issuer.issueDocument(draft),
      tenantId: storeId,
      validateStock: isNegativeStockBlocked(store),
    };
    const { sale } = await processSale(request).catch((cause: unknown) => {
      throw withProductName(cause, lines);
    });
    if (sale.isSimulation !== false) return sale;
    return this.sendDocument(sale).catch((cause: unknown) => {
      console.error("Documento de una venta ya guardada:", cause);
      return sale;
    });
  }

  private async sendDocument(sale: Sale): Promise<Sale> {
    const signature = await this.signer.signSaleOnDevice(sale.id);
    void this.sunatLoop.notify();
    if (!signature) return sale;
    return { ...sale, sunatHash: signature.digestValue, sunatQrData: signature.qrText };
  }
}

/** A cashier knows a product by its name. */
function withProductName(cause: unknown, lines: readonly CartLine[]): unknown {
  if (!(cause instanceof MissingProductError)) return cause;
  const line = lines.find(({ product }) => product.id === cause.productId);
  if (!line) return cause;
  return new Error(
    `"${line.product.name}" ya no está en el catálogo: lo eliminaron. Quítalo del ticket para cobrar.`,
    { cause },
  );
}

/** The checkout asks the same before it hands the payment over. */
function checkPayment(lines: readonly CartLine[], payment: ConfirmedPayment): void {
  const { currency, exchangeRate } = payment.currencyDetails;
  const total = sumSoles(lines.map(({ subtotal }) => subtotal));
  // The other lines may have been removed since the discount was applied. What costs nothing anyway can be sold.
  if (total <= 0 && sumLineDiscounts(lines) > 0) {
    throw new Error(freeThroughDiscountText("el ticket"));
  }
  const effectiveTotal = totalInCurrency(total, currency, exchangeRate);
  const claim = { ...payment, lines: payment.payments, currency, effectiveTotal, total };
  const problem = validateCheckoutPayment(claim);
  if (problem) throw new Error(problem.message);
}
