import type { ServiceOrder, ServiceOrderLine } from "#core/db/records/serviceOrder";
import type { ServiceLineInput } from "#serviceOrders/lines/serviceLineRules";
import type { ServiceIntake } from "#serviceOrders/orders/serviceOrderRules";
import { testStoreId } from "./records";

// Records of a repair workshop for tests. A test names what it is about and leaves the rest to these.

export const serviceScope = { tenantId: testStoreId, storeId: testStoreId };
const receivedAt = "2026-07-01T15:00:00.000Z";

type TestIntake = Omit<ServiceIntake, "number" | "unlock">;

export const newTestIntake = (fields: Partial<TestIntake> = {}): TestIntake => ({
  ...serviceScope,
  id: "repair-1",
  customerId: "customer-1",
  customerName: "María Flores",
  customerPhone: "987654321",
  device: { type: "CELULAR", brand: "Samsung", model: "A54" },
  reportedFault: "Pantalla rota",
  technicianName: "Luis",
  receivedBy: "user-1",
  deviceId: "till-1",
  now: receivedAt,
  ...fields,
});

export const testServiceOrder = (fields: Partial<ServiceOrder> = {}): ServiceOrder => ({
  ...serviceScope,
  id: "repair-1",
  number: "OS01-000001",
  customerId: "customer-1",
  customerName: "María Flores",
  customerPhone: "987654321",
  device: { type: "CELULAR", brand: "Samsung", model: "A54" },
  accessories: [],
  intakeChecks: [],
  reportedFault: "Pantalla rota",
  status: "RECIBIDO",
  technicianName: "Luis",
  receivedBy: "user-1",
  receivedAt,
  urgent: false,
  statusAt: receivedAt,
  detailsAt: receivedAt,
  unlockAt: receivedAt,
  deviceId: "till-1",
  updatedAt: receivedAt,
  ...fields,
});

export const newServiceTestLine = (fields: Partial<ServiceLineInput> = {}): ServiceLineInput => ({
  id: "work",
  kind: "LABOR",
  description: "Cambio de pantalla",
  quantity: 1,
  unitPriceCents: 5000,
  createdBy: "user-1",
  deviceId: "till-1",
  now: receivedAt,
  ...fields,
});

export const testServiceLine = (fields: Partial<ServiceOrderLine> = {}): ServiceOrderLine => ({
  ...serviceScope,
  id: "work",
  orderId: "repair-1",
  kind: "LABOR",
  description: "Cambio de pantalla",
  quantity: 1,
  unitPriceCents: 5000,
  unitCostCents: 0,
  status: "PRESUPUESTADA",
  createdBy: "user-1",
  deviceId: "till-1",
  createdAt: receivedAt,
  updatedAt: receivedAt,
  ...fields,
});
