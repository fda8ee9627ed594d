/*
 * Decides which mobile frame a device gets, if any, and which tabs stand in it. The tabs are
 * constants, each with the stack entry it starts from; a role and a permission check passed in by
 * the caller select among them. The order of the resulting list is the order on screen.
 */
import { Boxes, House, LayoutGrid, PackageCheck, Store, Users } from "lucide-react";
import { isManagerRole } from "#admin/staff/roleRules";
import type { FormFactor } from "#app/widgets/formFactorRules";
import type { IconComponent } from "#app/widgets/icon";
import { homeEntry, type StackEntry } from "./mobileStackRules";

/** The frame around the modules; null: that of a computer. */
export type ShellMode = "PHONE" | "TABLET";

/**
 * A phone gets its frame on any host, a tablet only inside the Android host; a tablet elsewhere
 * falls to null like a desktop.
 */
export function shellModeFor(formFactor: FormFactor, isAndroidHost: boolean): ShellMode | null {
  if (formFactor === "PHONE") return "PHONE";
  return formFactor === "TABLET" && isAndroidHost ? "TABLET" : null;
}

export interface MobileTab {
  readonly id: string;
  readonly label: string;
  readonly icon: IconComponent;
  /** Where the tab starts. */
  readonly root: StackEntry;
}

/**
 * The ids are the keys under which the stacks are kept, and the stack rules name "HOME" literally,
 * so the two must agree.
 */
const homeTab: MobileTab = { id: "HOME", label: "Inicio", icon: House, root: homeEntry };
const tillTab: MobileTab = { id: "CAJA", label: "Caja", icon: Store, root: { view: "POS" } };
const inventoryTab: MobileTab = {
  id: "INVENTORY",
  label: "Inventario",
  icon: Boxes,
  root: { view: "INVENTORY" },
};
const receptionTab: MobileTab = {
  id: "RECEPTION",
  label: "Recepción",
  icon: PackageCheck,
  root: { view: "RECEPTION" },
};
const clientsTab: MobileTab = {
  id: "CLIENTS",
  label: "Clientes",
  icon: Users,
  root: { view: "CRM" },
};
/**
 * Shares its view with the home tab; only `screen` tells the two starts apart.
 */
export const moreTab: MobileTab = {
  id: "MORE",
  label: "Más",
  icon: LayoutGrid,
  root: { view: "APPS", screen: "MORE" },
};

/** Charging has a tab on a tablet only: no drawer stands beside a phone. */
export function mobileTabsFor(
  role: string,
  mode: ShellMode,
  canOpen: (view: string) => boolean,
): MobileTab[] {
  // Reception is in both pairs; the role decides whether inventory or clients joins it.
  const middle = isManagerRole(role) ? [inventoryTab, receptionTab] : [receptionTab, clientsTab];
  // Home and "MORE" skip this check, so there are at least two tabs. A cashier on a phone who may
  // open "POS" and "CRM" gets Inicio, Clientes, Más.
  const isOffered = ({ root }: MobileTab) => canOpen(root.view);
  return [
    ...(mode === "TABLET" && isOffered(tillTab) ? [tillTab] : []),
    homeTab,
    ...middle.filter(isOffered),
    moreTab,
  ];
}
