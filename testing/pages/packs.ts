import type { StoreEvent } from "#combos/storeEventRules";
import type { ComboType, Product } from "#core/db/records/product";
import { testProduct } from "../records";
import { bakeryProducts } from "./bakery";

const [bread, , empanada, , , soda, , , milk, , croissant, alfajor] = bakeryProducts().map(
  ({ id }) => id,
);

const packOf = (
  sku: string,
  name: string,
  price: number,
  type: ComboType,
  components: readonly (readonly [id: string | undefined, quantity: number])[],
  fields: Partial<Product> & { readonly window?: object } = {},
): Product => {
  const { window, ...product } = fields;
  return testProduct({
    id: sku,
    name,
    category: "Combos",
    price,
    currentStock: 0,
    isProducedInHouse: false,
    ...product,
    combo: {
      type,
      components: components.map(([id = "", quantity]) => ({ productId: id, quantity })),
      sku,
      validFrom: null,
      validTo: null,
      isActive: true,
      createdBy: "boss",
      ...window,
    },
  });
};

/** One of every kind, then as many more as wanted. */
export const bakeryPacks = (count = 4): Product[] =>
  [
    packOf("CMB-001", "Lonche", 7, "VIRTUAL", [
      [empanada, 1],
      [soda, 1],
    ]),
    packOf(
      "CMB-002",
      "Caja dulce",
      9.5,
      "ARMADO",
      [
        [croissant, 2],
        [alfajor, 3],
      ],
      { currentStock: 3 },
    ),
    packOf(
      "CMB-003",
      "Viernes de noche",
      4.5,
      "VIRTUAL",
      [
        [bread, 6],
        [soda, 1],
      ],
      { window: { days: [5], hours: { from: "18:00", to: "02:00" } } },
    ),
    packOf(
      "CMB-004",
      "Desayuno de verano",
      6,
      "VIRTUAL",
      [
        [bread, 4],
        [milk, 1],
      ],
      { window: { validTo: "2026-01-31" } },
    ),
    ...Array.from({ length: Math.max(0, count - 4) }, (_, index) =>
      packOf(
        `CMB-${String(index + 5).padStart(3, "0")}`,
        `Pack ${index}`,
        5 + (index % 20),
        "VIRTUAL",
        [
          [empanada, 1 + (index % 3)],
          [soda, 1],
        ],
      ),
    ),
  ].slice(0, count);

export const bakeryEvents: readonly StoreEvent[] = [
  { id: "match", name: "Peru vs Chile", date: "2026-01-10", kind: "PARTIDO" },
  { id: "fair", name: "Fiesta del barrio", date: "2030-08-30", kind: "FESTIVIDAD_LOCAL" },
];
