import type { DiningTable, OpenOrder, OrderLine, Station } from "#core/db/records/salon";
import type { NewOrder } from "#salon/orders/openOrderRules";
import type { OrderLineInput } from "#salon/orders/orderLineRules";
import { testStoreId } from "./records";

// Records of a restaurant for tests. A test names what it is about and leaves the rest to these.

export const salonScope = { tenantId: testStoreId, storeId: testStoreId };
const openedAt = "2026-07-01T18:00:00.000Z";

export const newTestOrder = (fields: Partial<NewOrder> = {}): NewOrder => ({
  ...salonScope,
  id: "order-1",
  type: "DINE_IN",
  tableId: "table-4",
  waiterId: "waiter-1",
  deviceId: "till-1",
  now: openedAt,
  ...fields,
});

export const testOrder = (fields: Partial<OpenOrder> = {}): OpenOrder => ({
  ...salonScope,
  id: "order-1",
  type: "DINE_IN",
  tableId: "table-4",
  waiterId: "waiter-1",
  guests: 2,
  status: "OPEN",
  openedAt,
  openedByDeviceId: "till-1",
  updatedAt: openedAt,
  ...fields,
});

export const newTestLine = (fields: Partial<OrderLineInput> = {}): OrderLineInput => ({
  id: "line-1",
  productId: "product-1",
  quantity: 1,
  unitPriceCents: 450,
  createdBy: "waiter-1",
  deviceId: "till-1",
  now: openedAt,
  ...fields,
});

export const testOrderLine = (fields: Partial<OrderLine> = {}): OrderLine => ({
  ...salonScope,
  id: "line-1",
  orderId: "order-1",
  productId: "product-1",
  quantity: 1,
  unitPriceCents: 450,
  modifiers: [],
  course: 0,
  kitchenStatus: "PENDING",
  createdBy: "waiter-1",
  deviceId: "till-1",
  createdAt: openedAt,
  updatedAt: openedAt,
  ...fields,
});

export const testTable = (fields: Partial<DiningTable> = {}): DiningTable => ({
  ...salonScope,
  id: "table-4",
  areaId: "area-1",
  label: "Mesa 4",
  number: 4,
  shape: "SQUARE",
  seats: 4,
  x: 0,
  y: 0,
  w: 2,
  h: 2,
  rotation: 0,
  needsCleaning: false,
  active: true,
  updatedAt: openedAt,
  ...fields,
});

export const testStation = (fields: Partial<Station> = {}): Station => ({
  ...salonScope,
  id: "grill",
  name: "Parrilla",
  categories: ["Parrillas"],
  active: true,
  updatedAt: openedAt,
  ...fields,
});
