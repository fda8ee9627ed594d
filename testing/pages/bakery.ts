import type { Customer } from "#core/db/records/customer";
import type { Packaging, Product } from "#core/db/records/product";
import { testCustomer, testProduct } from "../records";

const packOf = (name: string, unitsPerPackage: number, price: number): Packaging => ({
  id: `${name} ${unitsPerPackage}`,
  name,
  unitsPerPackage,
  price,
  barcode: `775000000${unitsPerPackage}`,
});

const shelf: readonly Partial<Product>[] = [
  {
    name: "Pan francés",
    category: "Panes",
    price: 0.3,
    costPrice: 0.12,
    currentStock: 184,
    barcode: "7751234567892",
  },
  { name: "Ciabatta", category: "Panes", price: 0.6, costPrice: 0.25, currentStock: 42 },
  { name: "Empanada de carne", category: "Bocaditos", price: 4.5, currentStock: 12 },
  {
    name: "Torta de chocolate",
    category: "Pastelería",
    price: 6.5,
    currentStock: 8,
    saleMode: "SIZES",
    packagings: [packOf("Porción", 1, 6.5), packOf("Mediana", 8, 48), packOf("Grande", 12, 66)],
  },
  { name: "Café americano", category: "Bebidas", price: 5, currentStock: 0 },
  {
    name: "Gaseosa 500 ml",
    category: "Bebidas",
    price: 3.5,
    currentStock: 25,
    packagings: [packOf("Six pack", 6, 19), packOf("Caja", 24, 72)],
  },
  {
    name: "Queso fresco",
    category: "Lácteos",
    price: 24,
    costPrice: 17,
    currentStock: 6.35,
    unit: "KG",
    saleMode: "QUANTITY",
    allowFractionalSale: true,
  },
  { name: "Jamón del país", category: "Abarrotes", price: 38, currentStock: 3.2, unit: "KG" },
  { name: "Leche evaporada", category: "Lácteos", price: 4.2, currentStock: 36 },
  { name: "Arroz extra", category: "Abarrotes", price: 4.8, currentStock: 3, unit: "KG" },
  { name: "Croissant", category: "Pan Dulce", price: 3, currentStock: 16 },
  {
    name: "Alfajor relleno con manjar blanco y coco rallado",
    category: "Pan Dulce",
    price: 2,
    currentStock: 30,
  },
];

/** A bakery's products. Beyond the first dozen their names are numbered, and codes run from 20000000. */
export const bakeryProducts = (count = shelf.length): Product[] =>
  Array.from({ length: count }, (_, index) => {
    const like = shelf[index % shelf.length] ?? {};
    const round = Math.floor(index / shelf.length);
    return testProduct({
      ...like,
      id: `product-${String(index).padStart(5, "0")}`,
      name: round === 0 ? `${like.name}` : `${like.name} ${round}`,
      barcode: (round === 0 && like.barcode) || `2${String(index).padStart(7, "0")}`,
    });
  });

export const bakeryCustomers: readonly Customer[] = [
  testCustomer({ documentNumber: "45678912", phone: "987654321" }),
  testCustomer({ id: "customer-2", name: "BODEGA EL SOL SAC", documentNumber: "20512345671" }),
  testCustomer({ id: "customer-3", name: "Julio Paredes" }),
];
