import { hashWaiterPin } from "#access/deviceState/waiterPins";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { Product } from "#core/db/records/product";
import type {
  DiningArea,
  DiningTable,
  FloorDecor,
  ModifierGroup,
  OpenOrder,
  OrderLine,
  Station,
} from "#core/db/records/salon";
import { testProduct, testUser } from "../records";
import { salonScope, testOrder, testOrderLine, testStation, testTable } from "../salonRecords";

const updatedAt = "2026-07-01T13:00:00.000Z";

const dish = (id: string, name: string, category: string, price: number): Product =>
  testProduct({
    id,
    name,
    category,
    price,
    costPrice: price / 3,
    currentStock: 0,
    isMenuItem: true,
  });

/** The menu: dishes, one of them in sizes, and drinks with stock. */
const menu: readonly Product[] = [
  dish("lomo", "Lomo saltado", "Fondos", 32),
  dish("aji", "Ají de gallina", "Fondos", 26),
  dish("bife", "Bife ancho", "Parrillas", 48),
  {
    ...dish("ceviche", "Ceviche de pescado", "Entradas", 28),
    saleMode: "SIZES",
    packagings: [
      { id: "ceviche-personal", name: "Personal", unitsPerPackage: 1, price: 28 },
      { id: "ceviche-fuente", name: "Fuente", unitsPerPackage: 1, price: 52 },
    ],
  },
  dish("causa", "Causa limeña", "Entradas", 16),
  dish("suspiro", "Suspiro a la limeña", "Postres", 12),
  dish("chicha", "Chicha morada", "Bebidas", 6),
  testProduct({
    id: "cerveza",
    name: "Cerveza 620 ml",
    category: "Bebidas",
    price: 12,
    currentStock: 36,
  }),
  testProduct({
    id: "agua",
    name: "Agua mineral",
    category: "Bebidas",
    price: 4,
    currentStock: 24,
  }),
];

const groupOf = (
  fields: Partial<ModifierGroup> & Pick<ModifierGroup, "id" | "name">,
): ModifierGroup => ({
  ...salonScope,
  options: [],
  min: 0,
  max: 1,
  categories: [],
  productIds: [],
  active: true,
  updatedAt,
  ...fields,
});

const optionGroups: readonly ModifierGroup[] = [
  groupOf({
    id: "doneness",
    name: "Término",
    options: ["Inglés", "Medio", "Tres cuartos", "Bien cocido"].map((name) => ({
      id: name,
      name,
      priceDeltaCents: 0,
    })),
    min: 1,
    categories: ["Parrillas"],
  }),
  groupOf({
    id: "extras",
    name: "Extras",
    options: [
      { id: "huevo", name: "Huevo frito", priceDeltaCents: 300 },
      { id: "arroz", name: "Más arroz", priceDeltaCents: 200 },
      { id: "aji", name: "Ají aparte", priceDeltaCents: 0 },
    ],
    max: 3,
    productIds: ["lomo", "aji"],
  }),
];

const stations: readonly Station[] = [
  testStation({
    id: "kitchen",
    name: "Cocina",
    categories: ["Fondos", "Parrillas", "Entradas", "Postres"],
    printerTarget: "10.0.0.50:9100",
  }),
  testStation({ id: "bar", name: "Bar", categories: ["Bebidas"] }),
];

const areas: readonly DiningArea[] = ["Salón", "Terraza"].map((name, sortOrder) => ({
  ...salonScope,
  id: `area-${sortOrder + 1}`,
  name,
  sortOrder,
  active: true,
  updatedAt,
}));

const shapes: readonly Partial<DiningTable>[] = [
  { shape: "SQUARE", seats: 4, w: 2, h: 2 },
  { shape: "ROUND", seats: 2, w: 2, h: 2 },
  { shape: "RECT", seats: 6, w: 3, h: 2 },
  { shape: "SQUARE", seats: 4, w: 2, h: 2 },
  { shape: "BENCH", seats: 5, w: 3, h: 2 },
];

/** The last three stand on the terrace, one of them a bar. */
function tables(count: number): DiningTable[] {
  const inside = count - 3;
  return Array.from({ length: count }, (_, index) => {
    const number = index + 1;
    const place = index < inside ? index : index - inside;
    const columns = inside > 12 ? 10 : 4;
    return testTable({
      id: `table-${number}`,
      areaId: index < inside ? "area-1" : "area-2",
      label: `Mesa ${number}`,
      number,
      x: 1 + (place % columns) * (inside > 12 ? 3.5 : 5),
      y: 4 + Math.floor(place / columns) * 4,
      ...shapes[index % shapes.length],
      ...(number === count && { label: `Barra ${number}`, shape: "BAR", seats: 5, w: 4, h: 1 }),
      ...((number === 8 || number === 9) && { joinGroupId: "joined" }),
    });
  });
}

const piece = (fields: Partial<FloorDecor> & Pick<FloorDecor, "id" | "kind">): FloorDecor => ({
  ...salonScope,
  areaId: "area-1",
  x: 0,
  y: 0,
  w: 2,
  h: 1,
  rotation: 0,
  active: true,
  updatedAt,
  ...fields,
});

const decor: readonly FloorDecor[] = [
  piece({ id: "wall", kind: "WALL", w: 16, h: 0.5 }),
  piece({ id: "cook", kind: "KITCHEN", x: 1, y: 0.5, w: 4, h: 2 }),
  piece({ id: "cashier", kind: "CASHIER", x: 7, y: 1 }),
  piece({ id: "door", kind: "DOOR", x: 16, y: 0, h: 0.5 }),
  piece({ id: "plant", kind: "PLANT", x: 19, y: 1, w: 1 }),
  piece({
    id: "terrace",
    kind: "TERRACE",
    areaId: "area-2",
    y: 2,
    w: 16,
    h: 6,
    text: "Al aire libre",
  }),
];

const waiters = [
  { id: "waiter-1", name: "Ana Torres Vega", email: "ana@sanmartin.pe", pin: "1234" },
  { id: "waiter-2", name: "Beto Díaz", email: "beto@sanmartin.pe", pin: "4321" },
];

/**
 * A restaurant in the middle of its evening. Ana (PIN 1234) and Beto (4321) serve. Table 2 has just ordered, table 4
 * waits for the bill since long, 6 has two accounts, 8 and 9 are pushed together, and somebody waits at the counter.
 * Without tables it hasn't opened yet.
 */
export async function addSalonEvening(db: LocalDatabase, tableCount: number): Promise<void> {
  const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();

  const account = (id: string, minutes: number, fields: Partial<OpenOrder>) =>
    testOrder({ id, openedAt: minutesAgo(minutes), updatedAt: minutesAgo(minutes), ...fields });
  const orders: OpenOrder[] = [
    account("account-2", 12, { tableId: "table-2" }),
    account("account-4", 95, { tableId: "table-4", status: "BILL_REQUESTED", guests: 4 }),
    account("account-6a", 50, { tableId: "table-6", waiterId: "waiter-2" }),
    account("account-6b", 20, { tableId: "table-6", waiterId: "waiter-2", guests: 1 }),
    account("account-8", 35, { tableId: "table-8", guests: 7 }),
  ];
  const { tableId: _none, ...counterOrder } = account("account-counter", 5, { guests: 0 });
  orders.push({ ...counterOrder, type: "COUNTER", orderNumber: 1 });

  const ordered: readonly (readonly [orderId: string, productId: string, quantity: number])[] = [
    ["account-2", "lomo", 1],
    ["account-2", "chicha", 2],
    ["account-4", "aji", 2],
    ["account-4", "cerveza", 3],
    ["account-6a", "causa", 2],
    ["account-6b", "suspiro", 1],
    ["account-8", "lomo", 4],
    ["account-8", "aji", 3],
    ["account-counter", "causa", 1],
  ];
  const lines = ordered.map(([orderId, productId, quantity]): OrderLine => {
    const { price = 0, isMenuItem } = menu.find(({ id }) => id === productId) ?? {};
    const createdAt = orders.find(({ id }) => id === orderId)?.openedAt ?? updatedAt;
    return testOrderLine({
      id: `${orderId}-${productId}`,
      orderId,
      productId,
      quantity,
      unitPriceCents: price * 100,
      ...(isMenuItem && { isDish: true }),
      createdAt,
      updatedAt: createdAt,
    });
  });

  await db.users.bulkAdd(
    await Promise.all(
      waiters.map(async ({ pin, ...waiter }) =>
        testUser({ ...waiter, role: "WAITER", ...(await hashWaiterPin(pin)) }),
      ),
    ),
  );
  await db.products.bulkAdd([...menu]);
  await db.stations.bulkAdd([...stations]);
  await db.modifierGroups.bulkAdd([...optionGroups]);
  if (tableCount === 0) return;
  await db.diningAreas.bulkAdd([...areas]);
  await db.diningTables.bulkAdd(tables(tableCount));
  await db.floorDecor.bulkAdd([...decor]);
  await db.openOrders.bulkAdd(orders);
  await db.orderLines.bulkAdd(lines);
}
