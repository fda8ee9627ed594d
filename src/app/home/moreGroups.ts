import { searchText } from "#core/searchText";
import type { ViewId } from "../accessRules/viewRules";
import type { UsableApp } from "./usableApps";

const groups: readonly { readonly title: string; readonly views: readonly ViewId[] }[] = [
  { title: "Vender", views: ["SALES", "FIADOS", "CRM", "SALON", "SERVICE_ORDERS"] },
  {
    title: "Inventario",
    views: [
      "PRODUCTS",
      "INVENTORY",
      "RECEPTION",
      "SUPPLIERS",
      "PURCHASE_ORDERS",
      "TRANSFERS",
      "WASTE",
    ],
  },
  { title: "Negocio", views: ["REPORTS", "ACCOUNTING", "SALES_GOALS"] },
  { title: "Configuración", views: ["USERS", "TERMINALS", "MANAGE_STORES"] },
];

/** The modules by subject; what belongs to none comes last. Empty groups are left out. */
export function moreGroups(apps: readonly UsableApp[]) {
  const grouped = groups.map(({ title, views }) => ({
    title,
    apps: views.flatMap((view) => apps.find(({ targetView }) => targetView === view) ?? []),
  }));
  const others = apps.filter((app) => !grouped.some((group) => group.apps.includes(app)));
  return [...grouped, { title: "Otros", apps: others }].filter((group) => group.apps.length > 0);
}

/** Those whose name holds the text, whatever its accents and capitals. */
export const searchModules = (apps: readonly UsableApp[], query: string): UsableApp[] =>
  apps.filter(({ name }) => searchText(name).includes(searchText(query)));
