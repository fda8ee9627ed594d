import type { Product, RawMaterial } from "#core/db/records/product";
import { testProduct, testStoreId } from "../records";

const flour: RawMaterial = {
  id: "watched-flour",
  tenantId: testStoreId,
  name: "Harina especial",
  category: "Harinas",
  unitOfMeasure: "KG",
  currentStock: -12.5,
  minStockAlert: 10,
  costPerUnit: 2.6,
  createdAt: "2026-07-01T13:00:00.000Z",
  updatedAt: "2026-07-01T13:00:00.000Z",
};

/** One is owed, one runs out soon, and of one there is enough. */
export const materialsToWatch: readonly RawMaterial[] = [
  flour,
  { ...flour, id: "yeast", name: "Levadura seca", category: "Levaduras", currentStock: 12 },
  { ...flour, id: "sugar", name: "Azúcar rubia", category: "Azúcares", currentStock: 80 },
];

/** Nobody may delete the bread while it is in there. */
export const breakfast: Product = testProduct({
  id: "breakfast",
  name: "Combo Desayuno",
  combo: {
    type: "VIRTUAL",
    components: [{ productId: "product-00000", quantity: 2 }],
    sku: "DESAYUNO",
    isActive: true,
    createdBy: "boss",
    validFrom: null,
    validTo: null,
  },
});
