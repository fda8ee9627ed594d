import Dexie from "dexie";
import { giveDollarChange } from "#cash/dollarChange";
import { bookSale } from "#cash/saleBooking";
import { addSyncEvent } from "#core/db/addSyncEvent";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime, SaleId, TenantId } from "#core/db/records/ids";
import type { DocumentType, Sale, SaleItem } from "#core/db/records/sale";
import { generateUuid } from "#core/uuid";
import { isValidReceiptToken, newReceiptToken } from "#documents/receipt/receiptLink";
import type { DocumentNumbers } from "#einvoice/documentNumbers";
import { type DocumentNumber, formatDocumentNumber } from "#einvoice/documentSeriesRules";
import { enqueueSaleDocument } from "#einvoice/sending/sunatOutbox";
import { checkAndDecrementStock, expandComboSaleLines } from "#stock/saleStock";
import { type SaleTransactionRequest, validateSaleInput } from "./saleRequestRules";

/**
 * What storing a sale touches. A charge that does more opens its own transaction over these and its own tables, and
 * calls `processSaleTransaction` inside it: both are then stored together or not at all.
 */
export const saleTransactionTables = [
  "sales",
  "saleItems",
  "products",
  "cashShifts",
  "cashMovements",
  "syncQueue",
  "stockAdjustments",
  "tenants",
  "sunatOutbox",
  "deviceSigningKeys",
] as const satisfies readonly (keyof LocalDatabase)[];

export interface StoredSale {
  readonly saleId: SaleId;
  /** B001-000123 */
  readonly receiptNumber: string;
  /** The sale as it was stored, with its own number and the components of its combos. */
  readonly sale: Sale;
}

/** Everything that creates and reads sales on this device. */
export class SalesService {
  constructor(
    private readonly db: LocalDatabase,
    private readonly numbers: DocumentNumbers,
  ) {}

  /** Numbers and stores a sale, takes it out of stock and books it into its shift, or changes nothing. */
  async processSaleTransaction(request: SaleTransactionRequest): Promise<StoredSale> {
    validateSaleInput(request);
    const { db } = this;
    const { tenantId, validateStock = true, referenceCode } = request;
    const { documentType, isSimulation } = request.sale;

    const sale = await db.transaction("rw", saleTransactionTables, async () => {
      const isElectronic = isSimulation === false;
      const number = await this.numbers.allocateDocumentNumber(
        tenantId,
        documentType,
        isElectronic,
      );
      const items = await expandComboSaleLines(db, tenantId, request.sale.items);
      await checkAndDecrementStock(db, tenantId, items, {
        checks: validateStock,
        decrements: true,
      });

      const sale: Sale = { ...request.sale, ...number, items };
      await db.sales.add(sale);
      await db.saleItems.bulkAdd(items);
      await bookSale(db, sale);
      await giveDollarChange(db, sale);
      await this.addSaleEvent(sale, referenceCode);
      await enqueueSaleDocument(db, sale);
      return sale;
    });
    const receiptNumber = formatDocumentNumber(sale.series, sale.correlative);
    return { saleId: sale.id, receiptNumber, sale };
  }

  private async addSaleEvent(sale: Sale, referenceCode: string | undefined): Promise<void> {
    const idempotencyKey = generateUuid();
    await addSyncEvent(this.db, {
      tenantId: sale.tenantId,
      eventType: "CREATE_SALE",
      payload: { ...sale, ...(referenceCode && { referenceCode }), idempotencyKey },
      idempotencyKey,
      createdAt: sale.createdAt,
    });
  }

  /** The number that a sale would get now. Nothing is kept for it. */
  getNextCorrelative(tenantId: TenantId, documentType: DocumentType): Promise<DocumentNumber> {
    return this.numbers.allocateDocumentNumber(tenantId, documentType, false);
  }

  /** The sales of a store with their lines, cancelled ones included, the newest first. */
  async getSales(
    tenantId: TenantId,
    { from, to }: { readonly from?: IsoTime; readonly to?: IsoTime } = {},
  ): Promise<Sale[]> {
    const sales = await this.db.sales
      .where("[tenantId+createdAt]")
      .between([tenantId, from ?? Dexie.minKey], [tenantId, to ?? Dexie.maxKey])
      .toArray();
    return this.withItems(sales.reverse());
  }

  /** Those of these sales that this device has, without their lines. */
  async findSales(saleIds: readonly SaleId[]): Promise<Sale[]> {
    const found = await this.db.sales.bulkGet([...saleIds]);
    return found.filter((sale) => sale !== undefined);
  }

  /** A copy of the sale with its lines, which the record of another device may lack. */
  async populateSaleItems(sale: Sale): Promise<Sale> {
    const [populated = sale] = await this.withItems([sale]);
    return populated;
  }

  private async withItems(sales: readonly Sale[]): Promise<Sale[]> {
    const bareIds = sales.filter((sale) => !sale.items?.length).map((sale) => sale.id);
    if (bareIds.length === 0) return [...sales];

    const itemsBySale = new Map<SaleId, SaleItem[]>(bareIds.map((id) => [id, []]));
    const items = await this.db.saleItems.where("saleId").anyOf(bareIds).toArray();
    for (const item of items) itemsBySale.get(item.saleId)?.push(item);
    return sales.map((sale) => ({ ...sale, items: itemsBySale.get(sale.id) ?? sale.items }));
  }

  async readActiveSale(saleId: SaleId): Promise<Sale> {
    const sale = await this.db.sales.get(saleId);
    if (!sale) throw new Error("La venta no existe");
    if (sale.status === "CANCELLED") throw new Error("La venta ya fue anulada");
    return sale;
  }

  /** What opens the sale's public receipt: made when somebody first shares it, the same from then on. */
  async ensureReceiptToken(saleId: SaleId, tenantId: TenantId): Promise<string> {
    const { sales } = this.db;
    return this.db.transaction("rw", sales, async () => {
      const sale = await sales.get(saleId);
      if (!sale || sale.tenantId !== tenantId) {
        throw new Error("La venta no pertenece a esta empresa");
      }
      if (isValidReceiptToken(sale.receiptToken)) return sale.receiptToken;
      const receiptToken = newReceiptToken();
      await sales.put({ ...sale, receiptToken });
      return receiptToken;
    });
  }

  /** Writes what became of the electronic document. Nothing else of a stored sale can be changed this way. */
  async updateSale(
    saleId: SaleId,
    patch: Partial<Pick<Sale, UpdatableSaleField>>,
    tenantId: TenantId,
  ): Promise<void> {
    const refused = Object.keys(patch).filter((key) => !isUpdatable(key));
    if (refused.length > 0) {
      throw new Error(`Campos de la venta no modificables: ${refused.join(", ")}`);
    }
    await this.db.transaction("rw", this.db.sales, async () => {
      const sale = await this.db.sales.get(saleId);
      if (!sale) return;
      if (sale.tenantId !== tenantId) {
        throw new Error(
          "Violacion de seguridad multi-tenant: la venta no pertenece a esta empresa",
        );
      }
      await this.db.sales.put({ ...sale, ...patch });
    });
  }
}

const updatableSaleFields = [
  "sunatStatus",
  "sunatHash",
  "sunatQrData",
  "sunatCdrResponseCode",
  "sunatCdrDescription",
  "xmlContent",
  "cdrContent",
  "sunatSentAt",
  "isSimulation",
] as const satisfies readonly (keyof Sale)[];

type UpdatableSaleField = (typeof updatableSaleFields)[number];

const isUpdatable = (key: string): boolean =>
  (updatableSaleFields as readonly string[]).includes(key);
