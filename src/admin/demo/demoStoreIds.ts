/** The bakery that a server can be filled with, so that anybody can try everything. */
export const demoBakeryId = "tenant-demo-001";

/** Its second store, which exists only on such a server: no device fills it by itself. */
export const demoBranchId = "tenant-demo-001-sucursal";

/** The repair workshop, a business of its own, too. */
export const demoRepairShopId = "tenant-demo-taller";
/** The restaurant beside it, a business of its own. It, too, exists only on such a server. */
export const demoRestaurantId = "tenant-demo-restaurante";

export const demoHardwareStoreId = "tenant-demo-ferreteria";

/** Demo stores that are filled up again whenever they stand empty on a device. */
export const refilledStores = ["tenant-demo-002", "tenant-demo-003", demoHardwareStoreId];
