import { stockUnitsOf } from "#catalog/saleLineRules";
import { limaDate } from "#core/calendar";
import {
  divideRounded,
  multiplyRounded,
  subtractRounded,
  sumRounded,
} from "#core/db/money/numbers";
import { sumSoles } from "#core/db/money/soles";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { PurchaseReceipt, PurchaseReceiptItem } from "#core/db/records/purchase";
import type { Sale } from "#core/db/records/sale";
import type { Supplier } from "#core/db/records/supplier";
import { SeededRandom } from "./seededRandom";
import { limaMoment, type PastStore } from "./storePast";

export interface Supplies {
  readonly suppliers?: readonly Supplier[];
  readonly rawMaterials: readonly RawMaterial[];
}

/** Who comes on which day of a fortnight, and how many packages of which raw materials he brings at most. */
const deliveries: Readonly<Record<number, Delivery>> = {
  1: { from: "El Batán", materials: { Levadura: 1, Sal: 4, Manteca: 4 } },
  2: { from: null, materials: { Huevos: 5 } }, // from the market, without a RUC
  5: { from: "Molinos Valle Dorado", materials: { "Harina Especial": 1, "Harina Integral": 8 } },
  8: { from: "Cerro Azulado", materials: { Azúcar: 10 } },
  12: { from: "Lácteos Pampa Verde", materials: { Mantequilla: 2, Leche: 2 } },
};

interface Delivery {
  readonly from: Supplier["tradeName"] | null;
  /** By how their names begin. */
  readonly materials: Readonly<Record<string, number>>;
}

/** Somebody always went there today. */
const market = deliveries[2];

const deliveryOf = (day: string) => deliveries[(Date.parse(day) / 86_400_000) % 14];

/**
 * Two deliveries a week, and something from the market. Raw materials come as they are needed, products as they were
 * sold: with the sales they explain what stands there today.
 */
export function buyGoods(
  store: PastStore,
  days: readonly string[],
  sales: readonly Sale[],
): PurchaseReceipt[] {
  const { suppliers = [], rawMaterials } = store.supplies;
  const boxes = new Map(
    store.products.map((product) => [product, boxesBought(product, suppliers, days, sales)]),
  );
  return days.flatMap((day, place) => {
    const delivery = deliveryOf(day) ?? (day === days.at(-1) ? market : undefined);
    if (!delivery || suppliers.length === 0) return [];
    const random = new SeededRandom([store.tenant.id, day, "purchases"].join());
    const supplier = suppliers.find(({ tradeName }) => tradeName === delivery.from);
    // Three rises up to today's costs. The market asks now more, now less.
    const rises = Math.floor((4 * place) / days.length);
    const priceLevel = supplier ? 0.91 + 0.03 * rises : random.whole(18, 22) / 20;

    const items = [
      ...Object.entries(delivery.materials).flatMap(([name, most]) => {
        const material = rawMaterials.find((one) => one.name.startsWith(name));
        return material
          ? [materialItem(material, random.whole(Math.ceil(most / 2), most), priceLevel)]
          : [];
      }),
      ...[...boxes].flatMap(([product, bought]) => {
        const count = bought.get(day);
        return count ? [productItem(product, count)] : [];
      }),
    ];
    if (items.length === 0) return [];
    return [
      {
        id: random.uuid(),
        tenantId: store.tenant.id,
        ...(supplier
          ? {
              supplierName: supplier.legalName,
              supplierId: supplier.id,
              ...(supplier.ruc && { supplierRuc: supplier.ruc }),
              invoiceNumber: `F001-${String(4_000 + 7 * place).padStart(6, "0")}`,
            }
          : { supplierName: "Mercado Las Flores, puesto 21", invoiceNumber: "S/N" }),
        items,
        totalAmount: sumSoles(items.map(({ subtotal }) => subtotal)),
        receivedBy: store.administrator.name,
        createdAt: limaMoment(day, random.whole(8 * 60, 10 * 60), random.whole(0, 59)),
      },
    ];
  });
}

/**
 * How many boxes of a product came on which day. Reckoned from today's stock back into the past: what was sold stood
 * there before, and whatever is more than a box above today's stock had just come.
 */
function boxesBought(
  { id, supplierId, currentStock, packagings }: Product,
  suppliers: readonly Supplier[],
  days: readonly string[],
  sales: readonly Sale[],
): ReadonlyMap<string, number> {
  const bought = new Map<string, number>();
  const supplier = suppliers.find((one) => one.id === supplierId);
  const size = packagings?.[0]?.unitsPerPackage;
  if (!supplier || !size) return bought;

  const sold = new Map<string, number>();
  for (const { items, status, createdAt } of sales) {
    if (status === "CANCELLED") continue;
    const units = items.filter(({ productId }) => productId === id).map(stockUnitsOf);
    const day = limaDate(createdAt);
    sold.set(day, sumRounded([sold.get(day) ?? 0, ...units], 3));
  }
  let stock = currentStock;
  for (const day of [...days].reverse()) {
    const soldToday = sold.get(day) ?? 0; // some of it before the delivery came
    stock = sumRounded([stock, soldToday], 3);
    const boxes = Math.floor((stock - Math.max(soldToday, currentStock)) / size);
    if (boxes <= 0 || deliveryOf(day)?.from !== supplier.tradeName) continue;
    bought.set(day, boxes);
    stock = subtractRounded(stock, boxes * size, 3);
  }
  return bought;
}

/** At the same price all year: so the sales of every month cost what the catalogue says. */
function productItem(product: Product, boxes: number): PurchaseReceiptItem {
  const { id, name, unit, costPrice, packagings } = product;
  const { name: box = unit, unitsPerPackage: size = 1 } = packagings?.[0] ?? {};
  return {
    itemType: "PRODUCT",
    productId: id,
    productName: name,
    unitOfMeasure: unit,
    ...amounts(boxes, size, costPrice),
    enteredUnit: `${box} x${size}`,
  };
}

/** Flour comes by the sack, all else by weight. */
function materialItem(material: RawMaterial, count: number, priceLevel: number) {
  const { id, name, unitOfMeasure, costPerUnit } = material;
  const isSack = name.includes("Saco 50 kg");
  return {
    itemType: "RAW_MATERIAL" as const,
    rawMaterialId: id,
    rawMaterialName: name,
    unitOfMeasure,
    ...amounts(count, isSack ? 50 : 1, multiplyRounded(costPerUnit, priceLevel, 4)),
    enteredUnit: isSack ? "Saco" : unitOfMeasure,
  };
}

/** Suppliers ask whole ten centimos for a package. */
function amounts(packages: number, size: number, unitCost: number) {
  const cost = multiplyRounded(unitCost, size, 1);
  return {
    quantity: packages * size,
    unitPrice: divideRounded(cost, size, 4),
    subtotal: multiplyRounded(packages, cost, 2),
    enteredQuantity: packages,
  };
}
