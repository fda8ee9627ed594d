import type { DemoShop } from "#admin/demo/demoShop";

/** What was made or used and never written down: the books say that less than nothing is left. */
const belowZero: Readonly<Record<string, number>> = {
  "Café Pasado": -7,
  "Torta de Chocolate (porción)": -2,
  "Mejorador de Masa Panario": -0.35,
};

interface Stocked {
  readonly name: string;
  readonly currentStock: number;
}

/** What the books say today. In the past the shelf was as full as the lists say. */
export const stockToday = ({ name, currentStock }: Stocked): number =>
  belowZero[name] ?? currentStock;

export const withStockToday = (shop: DemoShop): DemoShop => ({
  ...shop,
  products: shop.products.map(atToday),
  rawMaterials: shop.rawMaterials.map(atToday),
});

const atToday = <Item extends Stocked>(item: Item): Item => ({
  ...item,
  currentStock: stockToday(item),
});
