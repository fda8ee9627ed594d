import { LocalDatabase } from "#core/db/localDatabase";
import type { PhysicalInventorySession } from "#core/db/records/stock";
import { generateUuid } from "#core/uuid";
import { loadKardex } from "#stock/stockCard/loadKardex";
import { testProduct, testSale, testSaleItem, testStoreId } from "../testing/records";
import { countOf, stockAdjustment } from "../testing/stockHistory";
import { typeInto } from "./catalog";
import type { Bench } from "./page";
import { shown } from "./shown";
import { millisecondsOf, timeAndBlockOf, timeOf } from "./timing";

export const benches: readonly Bench[] = [
  {
    name: "Stock card of 200 moves, 10 of them counts, with 1,000 sales and with 50,000 sales and 100 full counts",
    run: compareStores,
  },
  { name: "Stock card of bread that is in 30,000 sales, others selling meanwhile", run: openBread },
  { name: "Inventory of 5,000 products", run: openInventory },
];

const product = testProduct({ id: "bread" });
const counts = 100;
const countsThatDiffer = 10;

async function compareStores(): Promise<string> {
  const stores = [await fillStore(1_000, 0), await fillStore(50_000, 5_000)];
  const figures: string[] = [];
  for (const db of stores) {
    figures.push(await timeOf(() => loadKardex(testStoreId, product.id, db), 11));
    await db.delete();
  }
  return figures.join(" and ");
}

/** The product is in 195 of the sales, and ten counts found another stock than the books. */
async function fillStore(sales: number, countedProducts: number): Promise<LocalDatabase> {
  const db = new LocalDatabase(`inventory-${sales}`);
  await db.products.add(product);
  const lines = Array.from({ length: sales }, (_, index) =>
    testSaleItem({
      id: `item-${index}`,
      saleId: `sale-${index}`,
      productId:
        index % Math.floor(sales / 195) === 0 && index < sales * 0.99 ? product.id : "other",
    }),
  );
  await db.saleItems.bulkAdd(lines);
  await db.sales.bulkAdd(
    lines.map((line, index) => testSale({ id: line.saleId, correlative: index, items: [line] })),
  );
  for (let index = 0; index < counts; index++) {
    const createdAt = new Date(2026, 0, 1, 0, index).toISOString();
    const differs = index < countsThatDiffer;
    if (differs) {
      const notes = `Ajuste por Toma de Inventario INV-2026-${index}.`;
      await db.stockAdjustments.add(stockAdjustment(product, { id: `${index}`, createdAt, notes }));
    }
    if (differs || countedProducts > 0) {
      await db.physicalInventorySessions.add(
        fullCount(differs ? -1 : 0, countedProducts, createdAt),
      );
    }
  }
  return db;
}

function fullCount(difference: number, products: number, at: string): PhysicalInventorySession {
  const count = countOf(product, difference, at);
  const [line] = count.items;
  if (!line) return count;
  const others = Array.from({ length: products }, (_, index) => ({
    ...line,
    productId: `product-${index}`,
    difference: 0,
  }));
  return { ...count, items: [...others, line] };
}

async function openBread(): Promise<string> {
  const db = new LocalDatabase("inventory-bread");
  await db.products.add(product);
  const sales = Array.from({ length: 30_000 }, (_, index) => {
    const id = generateUuid();
    const productIds = [product.id, "cake", "milk"];
    const items = productIds.map((productId) =>
      testSaleItem({ id: `${productId}-${id}`, saleId: id, productId }),
    );
    return testSale({ id, correlative: index, items });
  });
  await db.sales.bulkAdd(sales);
  await db.saleItems.bulkAdd(sales.flatMap(({ items }) => items));

  let isOpen = false;
  let longestWait = 0;
  const card = timeOf(() => loadKardex(testStoreId, product.id, db), 3).finally(() => {
    isOpen = true;
  });
  while (!isOpen) {
    const wait = await millisecondsOf(() => db.sales.bulkPut(sales.slice(0, 1)));
    longestWait = Math.max(longestWait, wait);
  }
  const figure = `${await card}, another write waits ${longestWait.toFixed(0)} ms at most`;
  await db.delete();
  return figure;
}

async function openInventory(): Promise<string> {
  const frame = document.createElement("iframe");
  frame.style.cssText = "width: 1366px; height: 768px";
  frame.src = "/testing/pages/enterWorkplace.html?rol=ADMIN&vista=INVENTORY&productos=5000";
  document.body.append(frame);
  const search = await shown<HTMLInputElement>(frame, 'main input[type="search"]');
  await shown(frame, '[aria-label="Productos"] li[aria-label]');
  const letter = await timeAndBlockOf(async () => {
    typeInto(search, "q");
    await shown(frame, '[aria-label="Productos"] li[aria-label="Queso fresco"]');
  });
  frame.remove();
  return `a letter in the search ${letter}`;
}
