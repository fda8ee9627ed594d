/*
 * Builds a demo store's combo products from a short list, with validity dates relative to the
 * given day. Contents are written as product names and resolved against the products passed in,
 * which gives the component ids, the cost and the picture. The finished items go through
 * demoProducts like other goods. demoEvents places one event ahead of the given day and one behind
 * it.
 */
import { addDays } from "#core/calendar";
import { multiplyRounded, sumRounded } from "#core/db/money/numbers";
import type { Combo, Product } from "#core/db/records/product";
import type { Tenant } from "#core/db/records/tenant";
import { type DemoItem, demoProducts } from "./demoProduct";

interface DemoPack extends Pick<DemoItem, "name" | "price" | "currentStock" | "barcode"> {
  /** Names of products, with how many of each. */
  readonly content: Readonly<Record<string, number>>;
  /**
   * Replaces the defaults set below, such as type or validity.
   */
  readonly combo?: Partial<Combo>;
}

/** Packs of a demo store: one made when it is sold, one made before, one for next month, and one that is over. */
export function demoPacks(
  storeId: Product["tenantId"],
  products: readonly Product[],
  today: string,
): Product[] {
  // Needs a day written as YYYY-MM-DD. Five days after the 28th is in the next month whatever the
  // month's length: from any day in January, 28 + 5 gives 2 February, which is then cut to the
  // 1st.
  const nextMonth = `${addDays(`${today.slice(0, 8)}28`, 5).slice(0, 8)}01`;
  const packs: readonly DemoPack[] = [
    {
      name: "Lonche Salado",
      price: 9.2,
      barcode: "7750001000518",
      content: { "Empanada de Carne": 2, "Agua Mineral 625 ml": 1 },
    },
    {
      name: "Caja de Croissants",
      price: 8.9,
      currentStock: 3,
      content: { "Croissant de Mantequilla": 4, "Agua Mineral 625 ml": 2 },
      combo: { type: "ARMADO" },
    },
    {
      name: "Canasta del Mes",
      price: 11,
      content: { "Pan Baguette": 4, "Empanada de Carne": 2 },
      combo: { validFrom: nextMonth, validTo: addDays(nextMonth, 27) },
    },
    {
      name: "Refresco de Temporada",
      price: 4.5,
      content: { "Agua Mineral 625 ml": 2, "Croissant de Mantequilla": 1 },
      combo: { validFrom: addDays(today, -60), validTo: addDays(today, -15) },
    },
  ];
  return packs.flatMap(({ content, combo, ...pack }, index) => {
    // A name that isn't among the products is dropped, and so adds neither a component nor a cost.
    const parts = Object.entries(content).flatMap(([name, quantity]) => {
      const product = products.find((one) => one.name === name);
      return product ? [{ product, quantity }] : [];
    });
    // The pack borrows the picture of its first part that was found.
    const imageUrl = parts[0]?.product.imageUrl;
    // Cost is the sum of the parts at four decimals. With the first bakery's goods, "Canasta del
    // Mes" costs 4 × 0.45 + 2 × 1.9 = 5.6. The pack's own combo fields are spread last, so they
    // win over the defaults.
    const item: DemoItem = {
      ...pack,
      category: "Combos",
      costPrice: sumRounded(
        parts.map(({ product, quantity }) => multiplyRounded(product.costPrice, quantity, 4)),
        4,
      ),
      ...(imageUrl && { imageUrl }),
      combo: {
        type: "VIRTUAL",
        components: parts.map(({ product, quantity }) => ({ productId: product.id, quantity })),
        sku: `CMB-00${index + 1}`,
        validFrom: null,
        validTo: null,
        isActive: true,
        createdBy: "demo-admin",
        ...combo,
      },
    };
    return demoProducts(storeId, [item]);
  });
}

export const demoEvents = (today: string): NonNullable<Tenant["comboEvents"]> => [
  { id: "demo-match", name: "Peru vs Chile", date: addDays(today, 9), kind: "PARTIDO" },
  {
    id: "demo-fair",
    name: "Aniversario del barrio",
    date: addDays(today, -20),
    kind: "FESTIVIDAD_LOCAL",
  },
];
