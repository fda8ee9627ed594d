import { isManagerRole } from "#admin/staff/roleRules";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import { cachedDeviceClass, isWaiterDevice } from "#core/device/deviceState";
import { buildLauncherApps, type LauncherApp } from "../accessRules/launcherApps";
import { canOpenLauncherApp, filterAppsForTenant } from "../accessRules/launcherRules";
import type { ViewId } from "../accessRules/viewRules";

export type UsableApp = LauncherApp & { readonly targetView: ViewId };

/** The tiles that open something for this person, in this store, on this device. */
export function usableApps(user: User, store: Tenant | null): UsableApp[] {
  const nothing = () => {};
  const apps = buildLauncherApps({
    hasOpenShift: false,
    onNavigate: nothing,
    onRequestOpenShift: nothing,
  });
  const deviceClass = cachedDeviceClass();
  return filterAppsForTenant(apps, user, store).filter(
    (app): app is UsableApp =>
      app.targetView !== undefined && canOpenLauncherApp(app, user, deviceClass),
  );
}

export const openableViews = (apps: readonly UsableApp[]): ReadonlySet<string> =>
  new Set(apps.map((app) => app.targetView));

const quickAccessLabels = {
  sales: "Ventas",
  reception: "Recepción",
  products: "Productos",
  fiados: "Fiados",
  crm: "Clientes",
  salon: "Salón",
  production: "Producción",
};

type QuickAccessId = keyof typeof quickAccessLabels;

const managersOrder: readonly QuickAccessId[] = ["sales", "reception", "products", "fiados"];
const staffOrder: readonly QuickAccessId[] = [
  "salon",
  "sales",
  "fiados",
  "crm",
  "reception",
  "production",
];

function quickAccessOrder({ role }: User): readonly QuickAccessId[] {
  if (role === "WAITER" || isWaiterDevice()) return ["salon"];
  return isManagerRole(role) ? managersOrder : staffOrder;
}

/** What this person needs most on a phone, under a short name: four at most. */
export const quickAccessItems = (user: User, apps: readonly UsableApp[]) =>
  quickAccessOrder(user)
    .flatMap((id) => {
      const app = apps.find((usable) => usable.id === id);
      return app ? { id, label: quickAccessLabels[id], icon: app.icon, view: app.targetView } : [];
    })
    .slice(0, 4);

export type QuickAccessItem = ReturnType<typeof quickAccessItems>[number];
