import type { TenantId } from "#core/db/records/ids";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { Recipe, RecipeIngredient } from "#core/db/records/production";
import { demoRawMaterial, demoRawMaterials, type RawMaterialRow } from "./demoBakeryProducts";
import { buildRecipe, demoRecipes } from "./demoRecipes";
import { demoBakeryId } from "./demoStoreIds";

/** What a store bakes with. */
export interface DemoWorkshop {
  readonly rawMaterials: readonly RawMaterial[];
  readonly recipes: readonly Recipe[];
  readonly recipeIngredients: readonly RecipeIngredient[];
}

/** The plain bakery has recipes for three of its breads. With these there is one for all that a store makes itself. */
export function demoWorkshop(storeId: TenantId, products: readonly Product[]): DemoWorkshop {
  const now = new Date().toISOString();
  const rawMaterials = [
    ...demoRawMaterials(demoBakeryId).map((material) => ({ ...material, tenantId: storeId })),
    ...furtherMaterials.map((row) => demoRawMaterial(storeId, ...row, now)),
  ];
  const recipes = [
    ...demoRecipes(products, rawMaterials),
    ...furtherPlans.flatMap(([name, yieldQuantity, yieldUnit, ingredients]) => {
      const product = products.find((one) => one.name === name);
      const found = Object.entries(ingredients).map(([ingredient, quantity]) => ({
        quantity,
        material: rawMaterials.find((material) => material.name.startsWith(ingredient)),
      }));
      return product ? [buildRecipe({ yieldQuantity, yieldUnit }, product, found)] : [];
    }),
  ];
  return {
    rawMaterials,
    recipes,
    recipeIngredients: recipes.flatMap(({ ingredients }) => ingredients),
  };
}

const furtherMaterials: readonly RawMaterialRow[] = [
  ["Carne Molida", "Carnes", "KG", 9, 4, 24],
  ["Pollo Sancochado", "Carnes", "KG", 7, 3, 21],
  ["Café Molido", "Secos", "KG", 3.5, 1, 38],
  ["Cobertura de Chocolate", "Secos", "KG", 6, 2, 26],
  ["Manjar Blanco", "Endulzantes", "KG", 8, 3, 11.5],
  ["Naranja de Jugo", "Otros", "KG", 24, 10, 2.8],
];

type RecipePlan = readonly [
  product: string,
  yieldQuantity: number,
  yieldUnit: string,
  /** In kilos, by how the name of the raw material begins. */
  ingredients: Readonly<Record<string, number>>,
];

const furtherPlans: readonly RecipePlan[] = [
  [
    "Torta de Chocolate (porción)",
    12,
    "porciones",
    { "Harina Especial": 0.5, Huevos: 0.4, Azúcar: 0.5, Mantequilla: 0.3, Cobertura: 0.5 },
  ],
  [
    "Empanada de Carne",
    20,
    "unidades",
    { "Harina Especial": 1.2, "Manteca Vegetal": 0.4, Carne: 1.1, Huevos: 0.2 },
  ],
  [
    "Bizcochos por kilo",
    5,
    "kilos",
    { "Harina Especial": 3.5, Azúcar: 0.8, Mantequilla: 0.8, Huevos: 0.5, Levadura: 0.08 },
  ],
  [
    "Torta Helada",
    6,
    "tortas",
    { "Leche en Polvo": 1.2, Huevos: 1.2, Azúcar: 1, "Harina Especial": 0.6, Cobertura: 1.2 },
  ],
  ["Café Pasado", 40, "tazas", { "Café Molido": 0.6, Azúcar: 0.4 }],
  [
    "Pan Ciabatta",
    60,
    "unidades",
    { "Harina Especial": 3.4, Levadura: 0.06, Sal: 0.07, "Manteca Vegetal": 0.2 },
  ],
  [
    "Cachito de Manteca",
    50,
    "unidades",
    { "Harina Especial": 2.8, "Manteca Vegetal": 0.7, Azúcar: 0.3, Levadura: 0.06 },
  ],
  [
    "Pionono de Manjar (porción)",
    12,
    "porciones",
    { "Harina Especial": 0.3, Huevos: 0.5, Azúcar: 0.3, "Manjar Blanco": 0.9 },
  ],
  ["Triple de Pollo", 20, "unidades", { "Harina Especial": 1.5, Pollo: 1.6, Huevos: 0.6 }],
  ["Jugo de Naranja", 10, "vasos", { Naranja: 6 }],
];
