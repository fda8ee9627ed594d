import type { CashShift } from "#core/db/records/cashShift";
import { generateUuid } from "#core/uuid";
import { testSale, testSaleItem } from "../records";
import type { TestTill } from "./testTill";

interface Charge {
  readonly id?: string;
  readonly shiftId: string;
  readonly productId: string;
  readonly quantity?: number;
  readonly amount?: number;
}

/** What ringing up one product in cash does to the records of a till. Answers the sale's id. */
export async function sell(
  { db, storeId }: Pick<TestTill, "db" | "storeId">,
  { id = generateUuid(), shiftId, productId, quantity = 1, amount = 10 }: Charge,
): Promise<string> {
  const items = [testSaleItem({ id: `${id}-1`, saleId: id, productId, quantity })];
  const createdAt = new Date().toISOString();
  const sale = testSale({
    ...{ id, tenantId: storeId, shiftId, createdAt },
    totalAmount: amount,
    payments: [],
    items,
  });
  const tables = [db.sales, db.saleItems, db.products, db.cashShifts, db.syncQueue];
  await db.transaction("rw", tables, async () => {
    await db.sales.add(sale);
    await db.saleItems.bulkAdd(items);
    await moveStock(db, productId, -quantity);
    await addToShift(db, shiftId, amount);
    await db.syncQueue.add({
      id: generateUuid(),
      tenantId: storeId,
      eventType: "CREATE_SALE",
      payload: { saleId: id },
      createdAt,
      retryCount: 0,
    });
  });
  return id;
}

/** Takes a sale back: its money, its stock and its status. */
export async function cancelSale({ db }: TestTill, saleId: string): Promise<void> {
  const tables = [db.sales, db.saleCancellations, db.products, db.cashShifts];
  await db.transaction("rw", tables, async () => {
    const sale = await db.sales.get(saleId);
    if (sale?.status !== "COMPLETED") return;
    const cancelledAt = new Date().toISOString();
    await db.sales.put({ ...sale, status: "CANCELLED", cancelledAt });
    await db.saleCancellations.add({
      id: `cancellation-${saleId}`,
      saleId: sale.id,
      tenantId: sale.tenantId,
      shiftId: sale.shiftId ?? null,
      cashierId: sale.cashierId,
      cashierName: sale.cashierName,
      reason: "Error de cobro",
      refundAmount: sale.totalAmount,
      paymentMethod: sale.paymentMethod,
      cancelledAt,
    });
    for (const item of sale.items) await moveStock(db, item.productId, item.quantity);
    await addToShift(db, sale.shiftId ?? "", -sale.totalAmount);
  });
}

type Database = TestTill["db"];

async function moveStock(db: Database, productId: string, by: number): Promise<void> {
  const product = await db.products.get(productId);
  if (!product) return;
  const updatedAt = new Date().toISOString();
  await db.products.put({ ...product, currentStock: product.currentStock + by, updatedAt });
}

/** As tills of earlier versions do: each adds only its own sales. */
async function addToShift(db: Database, shiftId: string, amount: number): Promise<void> {
  const shift = await db.cashShifts.get(shiftId);
  if (!shift) return;
  const changes: Partial<CashShift> = {
    cashSales: shift.cashSales + amount,
    totalSales: shift.totalSales + amount,
    expectedCash: shift.expectedCash + amount,
    salesCount: shift.salesCount + Math.sign(amount),
  };
  await db.cashShifts.put({ ...shift, ...changes });
}
