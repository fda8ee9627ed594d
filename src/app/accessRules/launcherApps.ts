/*
 * Builds the complete list of launcher tiles, with their names, their icons and what a press does.
 * Nothing is left out here for a person's role or a store's modules: launcherRules decides that
 * from id and targetView, so both must stay in step with the rules there. Most tiles come from one
 * small helper and just open a module; the others are written out, mostly with an action that
 * leads to the caller's callbacks.
 */
import { ArrowLeftRight, CirclePlus, Crown } from "lucide-react";
import type { ModuleId } from "#admin/modules/modulePermissionRules";
import type { IconComponent } from "#app/widgets/icon";
import { moduleIcons } from "../views/moduleIcons";
import type { LauncherTile } from "./launcherRules";
import type { ViewId } from "./viewRules";

/** A tile of the launcher. Pressing it runs its action, or opens its view when it has none. */
export interface LauncherApp extends LauncherTile {
  readonly name: string;
  readonly icon: IconComponent;
  readonly action?: () => void;
}

export interface LauncherCallbacks {
  readonly hasOpenShift: boolean;
  readonly onNavigate: (view: ViewId) => void;
  readonly onRequestOpenShift: () => void;
  /**
   * Without it the cash_movement tile is still listed, and pressing it does nothing.
   */
  readonly onRequestCashMovement?: () => void;
  /**
   * Without it the add_store tile isn't listed at all.
   */
  readonly onRequestAddStore?: (() => void) | undefined;
}

/** Every tile there is, in the order in which homes show them. */
export function buildLauncherApps(callbacks: LauncherCallbacks): LauncherApp[] {
  const { hasOpenShift, onNavigate, onRequestOpenShift } = callbacks;
  const { onRequestCashMovement, onRequestAddStore } = callbacks;
  return [
    tile("pos", "Punto de Venta", "POS"),
    tile("salon", "Salón", "SALON"),
    tile("service-orders", "Servicio técnico", "SERVICE_ORDERS"),
    tile("sales", "Ventas", "SALES"),
    tile("sales_analytics", "Ventas por Período", "SALES_ANALYTICS"),
    {
      id: "cash_shift",
      name: hasOpenShift ? "Arqueo / Cerrar Caja" : "Abrir Turno de Caja",
      icon: moduleIcons.SHIFT_AUDIT,
      targetView: "SHIFT_AUDIT",
      // Goes before targetView, so that a press without an open shift asks for one instead of
      // showing SHIFT_AUDIT. The targetView is still needed, since the device rule goes by it.
      action: () => (hasOpenShift ? onNavigate("SHIFT_AUDIT") : onRequestOpenShift()),
    },
    {
      id: "cash_movement",
      name: "Retiro / Entrada",
      icon: ArrowLeftRight,
      // The tile has no targetView, so canOpenLauncherApp knows it by its id and asks for the
      // CASH_MOVEMENT permission.
      action: () => onRequestCashMovement?.(),
    },
    tile("products", "Productos & Precios", "PRODUCTS"),
    tile("inventory", "Inventario", "INVENTORY"),
    tile("reception", "Recepción de Mercadería", "RECEPTION"),
    tile("suppliers", "Proveedores", "SUPPLIERS"),
    tile("purchase-orders", "Pedidos", "PURCHASE_ORDERS"),
    tile("waste", "Mermas y Pérdidas", "WASTE"),
    tile("crm", "Clientes", "CRM"),
    tile("fiados", "Fiados", "FIADOS"),
    tile("reports", "Reportes & Balances", "REPORTS"),
    tile("users", "Personal & Cajeros", "USERS"),
    tile("settings", "Personalización del negocio", "SETTINGS"),
    ...(onRequestAddStore
      ? [{ id: "add_store", name: "Agregar Tienda", icon: CirclePlus, action: onRequestAddStore }]
      : []),
    tile("manage_stores", "Administrar Tiendas", "MANAGE_STORES"),
    tile("terminals", "Terminales & Cajas", "TERMINALS"),
    tile("accounting", "Contabilidad & SIRE", "ACCOUNTING"),
    tile("production", "Recetas & Producción", "PRODUCTION"),
    tile("invoices", "Facturas Proveedores", "INVOICES"),
    tile("transfers", "Traslados de Tienda", "TRANSFERS"),
    tile("physical_inventory", "Inventario Físico", "PHYSICAL_INVENTORY"),
    tile("audit_hub", "Auditoría Integral", "AUDIT_HUB"),
    { id: "superadmin", name: "SuperAdmin SaaS", icon: Crown, targetView: "SUPERADMIN" },
    tile("sales_goals", "Metas de Ventas", "SALES_GOALS"),
    tile("combos", "Packs y Combos", "COMBOS"),
  ];
}

/**
 * Leaves action out, so a press opens the module's view. The id may differ from the module, as
 * purchase-orders does from PURCHASE_ORDERS, because the rules go by the module for these tiles.
 */
const tile = (id: string, name: string, module: ModuleId): LauncherApp => ({
  id,
  name,
  icon: moduleIcons[module],
  targetView: module,
});
