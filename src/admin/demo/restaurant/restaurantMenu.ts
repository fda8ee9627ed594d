/*
 * Writes the menu down as short items and has demoProducts make products of them. Dishes get two
 * flags that the bottles don't, while bottles carry a barcode, a cost and a stock. The lunch comes
 * after the dishes, because its components need the ids of the finished products. At the end all
 * of them go through withDemoPictures together. Prices are in soles.
 */
import type { Product } from "#core/db/records/product";
import { withDemoPictures } from "../demoPictures";
import { type DemoItem, demoProducts } from "../demoProduct";
import { demoRestaurantId } from "../demoStoreIds";
import { restaurantDrawings } from "./restaurantDrawings";

/** The dishes, a lunch made of three of them, and the bottles on the shelf. */
export function restaurantMenu(): Product[] {
  const dishes = demoProducts(demoRestaurantId, dishItems, dish);
  const bottles = demoProducts(demoRestaurantId, bottleItems);
  const lunch = demoProducts(demoRestaurantId, [lunchOf(dishes)], dish);
  return withDemoPictures([...dishes, ...lunch, ...bottles], restaurantDrawings);
}

/** Nobody counts dishes: they are cooked when they are ordered. */
const dish: Partial<Product> = { isMenuItem: true, isProducedInHouse: true };

/**
 * For dishes that need no more than a name and a price: "Causa Limeña": 16 becomes an item of its
 * category with a cost of 0.
 */
const dishesOf = (category: string, prices: Readonly<Record<string, number>>): DemoItem[] =>
  Object.entries(prices).map(([name, price]) => ({ name, category, price, costPrice: 0 }));

/**
 * The accounts, the lunch and the drawings refer to these names, so a new name has to be changed
 * there too. Ceviche has two sizes, and its own price of 32 is that of the smaller one. Picaña is
 * priced per kilo and sold in fractions: 0.35 kg at 96 is 33.60. Pisco sour costs 15 instead of 22
 * between 17:00 and 19:00, but serveAccount doesn't look at promotions and charges 22.
 */
const dishItems: readonly DemoItem[] = [
  ...dishesOf("Entradas", {
    "Causa Limeña": 16,
    "Papa a la Huancaína": 14,
    "Choritos a la Chalaca": 18,
    "Tequeños de Queso": 15,
  }),
  {
    name: "Ceviche Clásico",
    category: "Pescados y Mariscos",
    price: 32,
    costPrice: 0,
    saleMode: "SIZES",
    packagings: [
      { id: "ceviche-personal", name: "Personal", unitsPerPackage: 1, price: 32 },
      { id: "ceviche-fuente", name: "Fuente", unitsPerPackage: 1, price: 58 },
    ],
  },
  ...dishesOf("Pescados y Mariscos", {
    "Chupe de Camarones": 36,
    "Arroz con Mariscos": 34,
    "Jalea Mixta": 42,
  }),
  ...dishesOf("Parrillas", {
    Anticuchos: 24,
    "Pollo a la Parrilla": 26,
    "Chuleta de Cerdo": 30,
    "Churrasco a lo Pobre": 38,
  }),
  {
    name: "Picaña al Peso",
    category: "Parrillas",
    price: 96,
    costPrice: 0,
    unit: "KG",
    saleMode: "QUANTITY",
    allowFractionalSale: true,
  },
  ...dishesOf("Platos de Fondo", {
    "Lomo Saltado": 32,
    "Ají de Gallina": 24,
    "Seco de Res": 27,
    "Tallarines Verdes con Bistec": 28,
    "Arroz Chaufa": 22,
  }),
  ...dishesOf("Postres", {
    "Suspiro Limeño": 12,
    "Crema Volteada": 10,
    Picarones: 13,
  }),
  ...dishesOf("Jugos y Cócteles", {
    "Chicha Morada (jarra)": 15,
    "Limonada Frozen": 9,
    "Maracuyá sour": 20,
  }),
  {
    name: "Pisco sour",
    category: "Jugos y Cócteles",
    price: 22,
    costPrice: 0,
    promo: {
      price: 15,
      validFrom: null,
      validTo: null,
      hours: { from: "17:00", to: "19:00" },
      isActive: true,
    },
  },
];

/**
 * Needs finished products, for their ids. Ordered one by one, the three dishes cost 14 + 27 + 9 =
 * 50, so the lunch at 35 saves 15.
 */
const lunchOf = (dishes: readonly Product[]): DemoItem => ({
  name: "Menú de Almuerzo",
  category: "Combos",
  price: 35,
  costPrice: 0,
  combo: {
    type: "VIRTUAL",
    components: dishes
      .filter(({ name }) => lunchDishes.includes(name))
      .map(({ id }) => ({ productId: id, quantity: 1 })),
    sku: "CMB-001",
    validFrom: null,
    validTo: null,
    hours: { from: "11:00", to: "17:00" },
    isActive: true,
    createdBy: "demo-restaurant-admin",
  },
});
/**
 * A name that isn't on the menu raises no error: the lunch would just have one component fewer.
 */
const lunchDishes = ["Papa a la Huancaína", "Seco de Res", "Limonada Frozen"];

const bottle = (
  barcode: string,
  name: string,
  price: number,
  costPrice: number,
  currentStock: number,
): DemoItem => ({ barcode, name, category: "Bebidas", price, costPrice, currentStock });

/**
 * The barcodes have 13 digits, and the last one is the EAN check digit: for the first bottle the
 * weighted sum of the others is 43, and 7 brings it to 50.
 */
const bottleItems: readonly DemoItem[] = [
  bottle("7750001000617", "Agua sin Gas 625 ml", 4, 0.9, 60),
  bottle("7750001000624", "Agua con Gas 625 ml", 4.5, 1.1, 36),
  bottle("7750001000631", "Gaseosa Dorada 500 ml", 5, 1.8, 72),
  bottle("7750001000648", "Cerveza Rubia 620 ml", 12, 5.6, 96),
  bottle("7750001000655", "Cerveza Negra 330 ml", 10, 4.4, 24),
];
