/*
 * Measures the reception of goods in two ways. One bench calls the registration directly on a
 * database of its own and sets it against a bare transaction; the other clicks through the
 * reception screen in an iframe, where each step needs the screen that the last one left. The
 * fixed delivery lines serve only the first.
 */
import { LocalDatabase } from "#core/db/localDatabase";
import type { Product } from "#core/db/records/product";
import type { PurchaseReceiptItem } from "#core/db/records/purchase";
import { registerPurchaseReceipt } from "#purchasing/reception/registerPurchaseReceipt";
import { testProduct, testStoreId } from "../testing/records";
import { typeInto } from "./catalog";
import type { Bench } from "./page";
import { shown } from "./shown";
import { besideBare, millisecondsOf, timeAndBlockOf } from "./timing";

export const benches: readonly Bench[] = [
  { name: "Registering a delivery of 60 lines", run: compareWithBare },
  { name: "Reception with 5,000 products and 5,000 receipts", run: openReception },
];

const rounds = 40;
const lineCount = 60;
/**
 * The bare transaction opens these five tables, though it writes to only three of them.
 */
const tables = ["products", "rawMaterials", "purchaseReceipts", "purchaseOrders", "syncQueue"];

/** Next to a transaction that writes the same records and nothing else, in turns. */
async function compareWithBare(): Promise<string> {
  const db = new LocalDatabase("bench-reception");
  await db.products.bulkAdd(
    Array.from({ length: 5_000 }, (_, index) => testProduct({ id: `product-${index}` })),
  );
  const registered: number[] = [];
  const bare: number[] = [];
  for (let round = 0; round < rounds; round++) {
    const id = `receipt-${round}`;
    registered.push(await millisecondsOf(() => register(db, id)));
    // The stored records are read back between the two measurements, so that neither pays for it.
    const receipt = await db.purchaseReceipts.get(id);
    const event = (await db.syncQueue.toArray()).at(-1);
    const products = await db.products.bulkGet(items.map(({ productId }) => productId ?? ""));
    if (!receipt || !event) throw new Error("The receipt wasn't stored.");
    const write = () =>
      db.transaction("rw", tables, async () => {
        // The stock takes the round's number, so the written products differ from one round to the
        // next.
        const changed = products.map((product) => ({ ...product, currentStock: round }) as Product);
        await db.products.bulkPut(changed);
        // The copies need ids of their own, because add refuses a key that is already there.
        await db.purchaseReceipts.add({ ...receipt, id: `bare-${round}` });
        await db.syncQueue.add({ ...event, id: `bare-${round}` });
      });
    bare.push(await millisecondsOf(write));
  }
  // The database has a fixed name: left in place, its products would make bulkAdd fail on the next
  // run.
  await db.delete();
  return besideBare(registered, bare);
}

/**
 * Steps of 80 spread the lines over the table, from product-0 to product-4720. The 5,000 products
 * allow for 63 such lines at most; a 64th would ask for product-5040, which doesn't exist.
 */
const items = Array.from(
  { length: lineCount },
  (_, index): PurchaseReceiptItem => ({
    itemType: "PRODUCT",
    productId: `product-${index * 80}`,
    productName: "Leche evaporada",
    quantity: 24,
    unitPrice: 3.2,
    subtotal: 76.8,
    enteredQuantity: 1,
    enteredUnit: "Caja x24",
    unitOfMeasure: "UND",
  }),
);

/**
 * The total is 60 lines of 24 × 3.2 = 76.8, which makes 4,608; it has to change along with
 * lineCount or the prices.
 */
const register = (db: LocalDatabase, id: string) =>
  registerPurchaseReceipt(db, {
    id,
    effectiveTenantId: testStoreId,
    supplierName: "Andina",
    invoiceNumber: id,
    currentItems: items,
    invoiceTotal: 4608,
  });

async function openReception(): Promise<string> {
  const frame = document.createElement("iframe");
  frame.style.cssText = "width: 1366px; height: 768px";
  frame.src =
    "/testing/pages/enterWorkplace.html?rol=ADMIN&tipo=BODEGA&productos=5000&compras=5000&ventas=1";
  document.body.append(frame);
  const tile = await shown(frame, 'main button[title^="Recepción"]:enabled');
  const opening = await timeAndBlockOf(async () => {
    tile.click();
    await shown(frame, '[aria-label="Facturas registradas"] li');
  });
  const field = await shown<HTMLInputElement>(frame, 'input[type="search"]');
  const typing = await timeAndBlockOf(async () => {
    typeInto(field, "q");
    await shown(frame, '[aria-label="Productos encontrados"] li');
  });
  // Picking the first product found is what leads to the quantity field awaited next.
  (await shown(frame, '[aria-label="Productos encontrados"] button')).click();
  const quantity = await shown<HTMLInputElement>(frame, 'input[placeholder="Ej.: 10"]');
  const counting = await timeAndBlockOf(async () => {
    typeInto(quantity, "7");
    await new Promise((resolve) => frame.contentWindow?.requestAnimationFrame(resolve));
  });
  frame.remove();
  return `opening ${opening}; a letter ${typing}; a quantity ${counting}`;
}
