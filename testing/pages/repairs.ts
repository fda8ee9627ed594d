import type { LocalDatabase } from "#core/db/localDatabase";
import type { Customer } from "#core/db/records/customer";
import type { Product } from "#core/db/records/product";
import type { ServiceOrder, ServiceOrderLine } from "#core/db/records/serviceOrder";
import { testCustomer, testProduct } from "../records";
import { testServiceLine, testServiceOrder } from "../serviceRecords";

const dayLength = 86_400_000;
const at = (daysAgo: number) => new Date(Date.now() - daysAgo * dayLength).toISOString();

const product = (id: string, fields: Partial<Product>): Product =>
  testProduct({ id, isProducedInHouse: false, ...fields });

const shelf: readonly Product[] = [
  product("screen-a54", {
    name: "Pantalla Samsung A54",
    category: "Repuestos",
    price: 180,
    costPrice: 120,
    currentStock: 3,
    barcode: "7750000000011",
  }),
  product("battery", {
    name: "Batería iPhone 11",
    category: "Repuestos",
    price: 95,
    costPrice: 48,
    currentStock: 0,
  }),
  product("glass", {
    name: "Mica de vidrio",
    category: "Accesorios",
    price: 15,
    costPrice: 3.5,
    currentStock: 40,
  }),
  product("cleaning", {
    name: "Limpieza de equipo",
    category: "Servicios",
    price: 35,
    costPrice: 0,
    currentStock: 0,
  }),
];

const people: readonly Customer[] = [
  testCustomer({ id: "carla", name: "Carla Núñez", phone: "987 222 111", creditLimit: 300 }),
  testCustomer({ id: "hugo", name: "Hugo Salazar", phone: "+51 987 222 333" }),
];

const carla = { customerId: "carla", customerName: "Carla Núñez", customerPhone: "987222111" };
const hugo = { customerId: "hugo", customerName: "Hugo Salazar", customerPhone: "987222333" };

const orders: readonly (Partial<ServiceOrder> & Pick<ServiceOrder, "id">)[] = [
  {
    id: "received",
    ...carla,
    device: { type: "CELULAR", brand: "Samsung", model: "A54", color: "Negro", imei: "35678901" },
    reportedFault: "La pantalla no responde en la mitad de abajo",
    accessories: ["CARGADOR", "OTRO"],
    accessoriesNote: "Caja original",
    intakeChecks: ["ENCIENDE", "PANTALLA_ROTA"],
    intakeNote: "Raya en la tapa",
    promisedAt: at(-2).slice(0, 10),
    warrantyDays: 90,
    receivedAt: at(0.1),
  },
  {
    id: "late",
    ...hugo,
    device: { type: "LAPTOP", brand: "Lenovo", model: "IdeaPad 3" },
    reportedFault: "No enciende",
    status: "EN_DIAGNOSTICO",
    urgent: true,
    promisedAt: at(1.5).slice(0, 10),
    receivedAt: at(4),
  },
  {
    id: "waiting",
    ...carla,
    device: { type: "CELULAR", brand: "Apple", model: "iPhone 11" },
    reportedFault: "La batería dura una hora",
    status: "ESPERANDO_REPUESTO",
    receivedAt: at(3),
  },
  {
    id: "ready",
    ...hugo,
    device: { type: "CONSOLA", brand: "Nintendo", model: "Switch" },
    reportedFault: "El mando izquierdo se mueve solo",
    status: "LISTO",
    warrantyDays: 30,
    receivedAt: at(41),
    readyAt: at(35),
  },
  {
    id: "unrepaired",
    ...hugo,
    device: { type: "RELOJ" },
    reportedFault: "Entró agua",
    status: "NO_REPARADO",
    receivedAt: at(99),
    readyAt: at(95),
  },
  {
    id: "delivered",
    ...carla,
    device: { type: "TABLET", brand: "Samsung", model: "Tab A8" },
    reportedFault: "No carga",
    status: "ENTREGADO",
    warrantyDays: 30,
    receivedAt: at(14),
    readyAt: at(11),
    closedAt: at(10),
    deliveredAt: at(10),
    warrantyUntil: at(-20).slice(0, 10),
  },
];

const lines: readonly (Partial<ServiceOrderLine> & Pick<ServiceOrderLine, "id" | "orderId">)[] = [
  { id: "received-work", orderId: "received", unitPriceCents: 6000 },
  {
    id: "received-screen",
    orderId: "received",
    kind: "PART",
    productId: "screen-a54",
    description: "Pantalla Samsung A54",
    unitPriceCents: 18000,
    unitCostCents: 12000,
  },
  {
    id: "waiting-battery",
    orderId: "waiting",
    kind: "OUTSIDE_PART",
    description: "Batería iPhone 11",
    unitPriceCents: 11000,
    unitCostCents: 6500,
    partPurchase: { paidWith: "PENDING" },
  },
  { id: "ready-work", orderId: "ready", description: "Cambio de palanca", unitPriceCents: 4500 },
  {
    id: "delivered-work",
    orderId: "delivered",
    description: "Cambio de conector",
    unitPriceCents: 0,
  },
];

/** A workshop with an order in every state, and `closed` more that were delivered in the past. */
export async function addRepairs(db: LocalDatabase, closed: number): Promise<void> {
  const past = Array.from({ length: closed }, (_, index) =>
    testServiceOrder({
      ...hugo,
      id: `past-${index}`,
      status: "ENTREGADO",
      receivedAt: at(20 + index),
      closedAt: at(18 + index),
      deliveredAt: at(18 + index),
    }),
  );
  const all = [...past.reverse(), ...orders.map(testServiceOrder)];
  await db.products.bulkAdd(shelf);
  await db.customers.bulkAdd(people);
  await db.serviceOrders.bulkAdd(
    all.map((order, index) => ({
      ...order,
      number: `OS01-${String(index + 1).padStart(6, "0")}`,
    })),
  );
  await db.serviceOrderLines.bulkAdd(
    lines.map((line, index) =>
      testServiceLine({ ...line, createdAt: new Date(Date.now() - 1000 + index).toISOString() }),
    ),
  );
}
