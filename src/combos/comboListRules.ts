import { isDish } from "#catalog/menuItemRules";
import { compareByName } from "#catalog/nameRules";
import { percentOf, subtractRounded } from "#core/db/money/numbers";
import type { Combo, ComboType, Product } from "#core/db/records/product";
import { comboAvailableUnits, isComboInDateRange, type ProductsById } from "#stock/comboStockRules";
import { comboPricing } from "./editor/comboFormRules";

export type ComboStatus = "PAUSADO" | "VIGENTE" | "PROGRAMADO" | "VENCIDO";

export type ComboProduct = Product & { readonly combo: Combo };

/** A combo as the list shows it. */
export interface ComboRow {
  readonly product: ComboProduct;
  /** How many can be sold; null for what a kitchen cooks. */
  readonly available: number | null;
  readonly status: ComboStatus;
  /** "2 x Pan francés + 1 x Café" */
  readonly content: string;
  /** How many percent cheaper it is than its products, in whole ones. */
  readonly discountPct: number;
}

export const comboTypeLabels: Readonly<Record<ComboType, string>> = {
  VIRTUAL: "Virtual",
  ARMADO: "Armado",
};

export const comboStatuses = {
  PAUSADO: { label: "Pausado", tone: "neutral" },
  VIGENTE: { label: "Vigente", tone: "success" },
  PROGRAMADO: { label: "Programado", tone: "info" },
  VENCIDO: { label: "Vencido", tone: "warning" },
} as const satisfies Record<ComboStatus, object>;

/** Its week days and hours change nothing: a pack for Friday evenings is on sale the whole week. */
export function comboStatus(product: ComboProduct, today: string): ComboStatus {
  const { isActive, validFrom } = product.combo;
  if (!isActive) return "PAUSADO";
  if (isComboInDateRange(product, today)) return "VIGENTE";
  return validFrom && validFrom > today ? "PROGRAMADO" : "VENCIDO";
}

/** The store's combos by their names. */
export function comboRows(products: readonly Product[], today: string): ComboRow[] {
  const productsById: ProductsById = new Map(products.map((product) => [product.id, product]));
  return products
    .filter(isCombo)
    .sort(compareByName)
    .map((product) => {
      const { combo, price } = product;
      const { regularTotal } = comboPricing(combo.components, productsById, price);
      return {
        product,
        available: isDish(product) ? null : comboAvailableUnits(product, productsById),
        status: comboStatus(product, today),
        content: combo.components
          .map(
            ({ productId, quantity }) =>
              `${quantity} x ${productsById.get(productId)?.name ?? "Producto eliminado"}`,
          )
          .join(" + "),
        discountPct: percentOf(subtractRounded(regularTotal, price, 2), regularTotal, 0),
      };
    });
}

const isCombo = (product: Product): product is ComboProduct => product.combo !== undefined;
