/*
 * Gives the stations where dishes are made and the questions that go with a dish. Both refer to
 * dishes by category, so these names must be spelled as in restaurantMenu.
 */
import type { ModifierGroup, ModifierOption, Station } from "#core/db/records/salon";
import { demoRestaurantId } from "../demoStoreIds";

// Made anew for each demo, so that the times are those of its first start.

const common = (updatedAt: string) => ({
  tenantId: demoRestaurantId,
  storeId: demoRestaurantId,
  active: true,
  updatedAt,
});

/**
 * Drinks from the shelf, in the category Bebidas, are on neither list. The bar names the kitchen
 * as its backup by id, so the two must change together.
 */
export const restaurantKitchens = (now: string): Station[] => [
  {
    ...common(now),
    id: "demo-kitchen",
    name: "Cocina",
    categories: ["Entradas", "Pescados y Mariscos", "Parrillas", "Platos de Fondo", "Postres"],
    printerTarget: "10.83.0.51:9100",
  },
  {
    ...common(now),
    id: "demo-bar",
    name: "Bar",
    categories: ["Jugos y Cócteles"],
    printerTarget: "10.83.0.52:9100",
    backupStationId: "demo-kitchen",
  },
];

/** One answer, up to three, and what costs something. */
export const restaurantOptions = (now: string): ModifierGroup[] => [
  {
    ...common(now),
    id: "demo-doneness",
    name: "Término",
    options: options({ Jugoso: 0, "Término medio": 0, "Tres cuartos": 0, "Bien cocido": 0 }),
    min: 1,
    max: 1,
    categories: ["Parrillas"],
    productIds: [],
  },
  {
    ...common(now),
    id: "demo-sauces",
    name: "Salsas",
    options: options({ Chimichurri: 0, "Ají de la casa": 0, Huancaína: 0, Mayonesa: 0 }),
    min: 0,
    max: 3,
    categories: ["Parrillas", "Entradas"],
    productIds: [],
  },
  {
    ...common(now),
    id: "demo-extras",
    name: "Agregados",
    options: options({ "Huevo frito": 250, "Plátano frito": 300, "Porción de arroz": 400 }),
    min: 0,
    max: 2,
    categories: ["Platos de Fondo"],
    productIds: [],
  },
];

/**
 * Surcharges are in cents, so 250 is 2.50 soles. The options keep the order in which they are
 * written. Their ids start again in each group: option-1 is Jugoso in one and Chimichurri in the
 * next, so an id means something only together with its group.
 */
const options = (surcharges: Readonly<Record<string, number>>): ModifierOption[] =>
  Object.entries(surcharges).map(([name, priceDeltaCents], index) => ({
    id: `option-${index + 1}`,
    name,
    priceDeltaCents,
  }));
