/** Records that travel, in the order in which they are sent: what others refer to goes first. */
export const syncedEntities = [
  "products",
  "saleCancellations",
  "paymentMethodChanges",
  "sales",
  "cashShifts",
  "rawMaterials",
  "stockAdjustments",
  "purchaseReceipts",
  "cashMovements",
  "recipes",
  "productionRuns",
  "packMoves",
  "customers",
  "customerPayments",
  "storeTransfers",
  "physicalInventorySessions",
  "salesGoals",
  "users",
  "approvalRequests",
  "supplierProductAliases",
  "suppliers",
  "purchaseOrders",
  "stations",
  "modifierGroups",
  "diningAreas",
  "diningTables",
  "floorDecor",
  "orderLines",
  "openOrders",
  "orderEvents",
  "kitchenTickets",
  "soldOutItems",
  "serviceOrders",
  "serviceOrderLines",
  "serviceOrderEvents",
] as const;

/** Rows without a store of their own: they belong to the store of their parent. */
export const childEntities = [
  { entity: "saleItems", parentEntity: "sales", parentKey: "saleId" },
  { entity: "recipeIngredients", parentEntity: "recipes", parentKey: "recipeId" },
] as const;

/** Everything that travels, the stores themselves last. */
export const trackedEntities = [
  ...syncedEntities,
  ...childEntities.map((child) => child.entity),
  "tenants",
] as const;

export type TrackedEntity = (typeof trackedEntities)[number];

/** Their `currentStock` travels as the difference to the last agreed value, so that two tills add up. */
export const stockEntities: readonly TrackedEntity[] = ["products", "rawMaterials"];

/** What a waiter's phone keeps of the business. */
export const waiterReadEntities: readonly TrackedEntity[] = [
  "tenants",
  "products",
  "users",
  "diningAreas",
  "diningTables",
  "floorDecor",
  "openOrders",
  "orderLines",
  "orderEvents",
  "stations",
  "modifierGroups",
  "kitchenTickets",
  "soldOutItems",
  "approvalRequests",
];

/** What a waiter's phone may send. */
export const waiterPushEntities: readonly TrackedEntity[] = [
  "diningTables",
  "openOrders",
  "orderLines",
  "orderEvents",
  "kitchenTickets",
  "soldOutItems",
  "approvalRequests",
  "saleCancellations",
  "paymentMethodChanges",
  "sales",
  "saleItems",
  "cashShifts",
  "cashMovements",
];

export const isTrackedEntity = (table: string): table is TrackedEntity =>
  (trackedEntities as readonly string[]).includes(table);
