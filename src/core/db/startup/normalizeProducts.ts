import type { LocalDatabase } from "../localDatabase";
import { parseNumberInput, parseNumberOrZero, roundTo } from "../money/numbers";
import type { Product } from "../records/product";

/** Gives old products today's category names, and prices and costs in whole centimos. */
export async function normalizeProducts(db: LocalDatabase): Promise<void> {
  const updatedAt = new Date().toISOString();
  await db.transaction("rw", db.products, async () => {
    const changed = (await db.products.toArray()).flatMap((product) => {
      const fields = normalFields(product);
      const isNormal =
        fields.category === product.category &&
        fields.price === product.price &&
        fields.costPrice === product.costPrice;
      return isNormal ? [] : [{ ...product, ...fields, updatedAt }];
    });
    await db.products.bulkPut(changed);
  });
}

function normalFields(product: Product): Pick<Product, "category" | "price" | "costPrice"> {
  const price = roundTo(parseNumberInput(product.price), 2);
  return {
    category: categoryRenames.get(product.category) ?? product.category,
    price: Number.isNaN(price) ? product.price : price,
    costPrice: roundTo(parseNumberOrZero(product.costPrice), 2),
  };
}

const categoryRenames = new Map([
  ["Bebidas & Gaseosas", "Bebidas"],
  ["Abarrotes & Despensa", "Abarrotes"],
  ["Lacteos & Huevos", "Lácteos"],
  ["Lácteos & Embutidos", "Lácteos"],
  ["Snacks & Golosinas", "Snacks"],
  ["Desayunos & Calientes", "Desayunos"],
  ["Limpieza & Aseo", "Limpieza"],
  ["Panaderia Salada", "Panes"],
  ["Panaderia Dulce", "Pan Dulce"],
  ["Bocaditos & Salados", "Bocaditos"],
  ["Pasteleria & Dulces", "Pastelería"],
]);
