/*
 * Turns a fixed table of entries into the areas and items that the admin centre draws. Entries
 * that the store has switched off are removed, while those that the person or the device may not
 * use stay in the list, marked as not allowed. Each item carries its own click handler, which
 * either navigates or asks the surrounding frame for a dialog. Nothing is cached, so a change of
 * user, store or shift shows up once the list is built again.
 */
import { ArrowLeftRight, CirclePlus } from "lucide-react";
import {
  deviceAllowsView,
  hasModulePermission,
  type ModuleId,
} from "#admin/modules/modulePermissionRules";
import { isModuleEnabledForTenant } from "#admin/modules/storeModuleRules";
import type { Session } from "#app/session";
import type { IconComponent } from "#app/widgets/icon";
import type { DeviceClass } from "#core/device/deviceState";
import { canOpenAdminItem } from "../accessRules/adminCentreRules";
import { canOpenModule } from "../accessRules/viewRules";
import { moduleIcons } from "../views/moduleIcons";
import type { ViewContext } from "../views/viewContext";

export interface AdminArea {
  readonly key: AdminAreaKey;
  readonly title: string;
  readonly items: readonly AdminItem[];
}

/**
 * These keys end up in section ids and in the admin centre's column filters, so a new one needs a
 * place there too.
 */
export type AdminAreaKey = "cash" | "commercial" | "inventory" | "tax";

/**
 * What a card needs to draw itself, with every permission already decided. The level and module
 * behind the decision are left out.
 */
export interface AdminItem {
  readonly id: string;
  readonly name: string;
  readonly description: string;
  readonly icon: IconComponent;
  readonly isHighlighted: boolean;
  /**
   * Has to be checked by whoever calls onClick, because the handler runs regardless. The card does
   * so by disabling its button, and the search by skipping the item.
   */
  readonly isAllowed: boolean;
  /** Who or what may use it, where not everybody does. */
  readonly requiredRoleLabel?: string;
  readonly onClick: () => void;
}

/**
 * Only the parts of the context that the handlers use, so the areas can be built without a whole
 * ViewContext.
 */
type Frame = Pick<
  ViewContext,
  | "currentShift"
  | "onNavigate"
  | "onRequestOpenShift"
  | "onRequestCashMovement"
  | "onRequestAddStore"
>;

/** The modules by line of work, without those that the store has switched off. */
export function buildAdminAreas(
  frame: Frame,
  { user, store }: Pick<Session, "user" | "store">,
  deviceClass: DeviceClass | null,
): AdminArea[] {
  // The ids come before the module because the first two entries have no module to navigate to.
  // The shift entry has one, but without an open shift it asks to open one instead. So "shift"
  // opens the request when currentShift is null and goes to SHIFT_AUDIT once there is a shift.
  function open({ id, module }: Entry): void {
    if (id === "cash-move") frame.onRequestCashMovement();
    else if (id === "add-store") frame.onRequestAddStore?.();
    else if (id === "shift" && !frame.currentShift) frame.onRequestOpenShift();
    else if (module) frame.onNavigate(module);
  }

  // Takes the entries out of each area, so that only key, title and the finished items are
  // returned. An area whose entries are all filtered out is still returned, with an empty list.
  // The admin centre's search drops it later.
  return areas.map(({ entries, ...area }) => ({
    ...area,
    items: entries
      .filter(({ id }) => id !== "add-store" || frame.onRequestAddStore)
      .filter(({ module }) => isModuleEnabledForTenant(module, store))
      .map(({ level, module, ...entry }) => {
        // Device and person are judged apart, because the label below depends on which of the two
        // refused.
        const isDeviceRight = deviceAllowsView(deviceClass, module ?? "");
        // A cash movement has no module, so its own permission decides and its level isn't
        // consulted. Any other entry must pass the admin centre's rule and, if it has a module,
        // the rule for opening that module as well.
        const isPersonRight =
          entry.id === "cash-move"
            ? hasModulePermission(user, "CASH_MOVEMENT")
            : canOpenAdminItem(level, module, user, store) &&
              (!module || canOpenModule(user, module)); // an open door never leads to a refusal
        // The order of the spreads matters: the device's label comes last and replaces the admin
        // one. "Personal & Cajeros" on a device that may not show it reads "Equipo de mesero", not
        // "Admin requerido". A cashier entry refused because of the person gets no label, and the
        // card supplies a general one. An admin entry keeps its label even when it is allowed.
        return {
          ...entry,
          isHighlighted: entry.id === "pos",
          isAllowed: isDeviceRight && isPersonRight,
          ...(level === "ADMIN" && { requiredRoleLabel: "Admin requerido" }),
          ...(!isDeviceRight && { requiredRoleLabel: "Equipo de mesero" }),
          // Puts back level and module, which were taken out above to keep them off the item. The
          // shift is read from the frame of this build, so the list must be rebuilt after a shift
          // opens or closes.
          onClick: () => open({ level, module, ...entry }),
        };
      }),
  }));
}

/**
 * A row of the table before any permission is applied.
 */
interface Entry extends Pick<AdminItem, "id" | "name" | "description" | "icon"> {
  readonly level: "CASHIER" | "ADMIN";
  /**
   * Undefined for entries that open a dialog instead of a view. Such an entry needs its own case
   * in open, or its click does nothing.
   */
  readonly module: ModuleId | undefined;
}

/**
 * For entries with a module, whose icon is looked up by it. Entries without one are written out in
 * full with an icon of their own. This has to stay above the table, which calls it while the
 * module loads.
 */
const entry = (
  id: string,
  level: Entry["level"],
  module: ModuleId,
  name: string,
  description: string,
): Entry => ({ id, level, module, name, description, icon: moduleIcons[module] });

/**
 * The order is both the order on the page and the order in which Enter looks for an allowed item.
 * The ids serve as React keys, so they must not repeat within an area. "pos", "shift", "cash-move"
 * and "add-store" are also compared by name above, so renaming one here alone would lose its
 * special handling.
 */
const areas: readonly (Pick<AdminArea, "key" | "title"> & { entries: readonly Entry[] })[] = [
  {
    key: "cash",
    title: "Caja y Operaciones de Venta",
    entries: [
      entry("pos", "CASHIER", "POS", "Punto de Venta", "Procesa ventas y emite comprobantes"),
      entry("salon", "CASHIER", "SALON", "Salón", "Mesas y cuentas abiertas"),
      entry(
        "service-orders",
        "CASHIER",
        "SERVICE_ORDERS",
        "Servicio técnico",
        "Equipos recibidos, presupuestos y entregas",
      ),
      entry("sales", "CASHIER", "SALES", "Ventas", "Historial y registro de comprobantes"),
      entry(
        "shift",
        "CASHIER",
        "SHIFT_AUDIT",
        "Arqueo / Turno de Caja",
        "Abre, cuadra y cierra cada turno",
      ),
      {
        id: "cash-move",
        level: "CASHIER",
        module: undefined,
        name: "Retiro / Entrada",
        description: "Movimientos de efectivo en caja",
        icon: ArrowLeftRight,
      },
      entry(
        "terminals",
        "ADMIN",
        "TERMINALS",
        "Terminales & Cajas",
        "Configuración de terminales de cobro",
      ),
    ],
  },
  {
    key: "commercial",
    title: "Gestión Comercial, Tiendas y Personal",
    entries: [
      entry("crm", "CASHIER", "CRM", "Clientes", "Directorio e historial de clientes"),
      entry("fiados", "CASHIER", "FIADOS", "Fiados", "Ventas al crédito y cobranza"),
      entry("users", "ADMIN", "USERS", "Personal & Cajeros", "Roles, usuarios y permisos"),
      entry(
        "manage-stores",
        "ADMIN",
        "MANAGE_STORES",
        "Administrar Tiendas",
        "Configuración de sucursales",
      ),
      {
        id: "add-store",
        level: "ADMIN",
        module: undefined,
        name: "Agregar Nueva Tienda",
        description: "Incorporación de nueva sucursal",
        icon: CirclePlus,
      },
      entry(
        "transfers",
        "ADMIN",
        "TRANSFERS",
        "Traslados de Tienda",
        "Transferencia de stock entre tiendas",
      ),
      entry("combos", "ADMIN", "COMBOS", "Packs y Combos", "Combos con precio promocional"),
    ],
  },
  {
    key: "inventory",
    title: "Inventario, Almacén y Abastecimiento",
    entries: [
      entry(
        "products",
        "CASHIER",
        "PRODUCTS",
        "Productos & Precios",
        "Catálogo y listas de precios",
      ),
      entry("inventory", "ADMIN", "INVENTORY", "Inventario", "Existencias y stock disponible"),
      entry(
        "reception",
        "ADMIN",
        "RECEPTION",
        "Recepción de Mercadería",
        "Entrada y control de despachos",
      ),
      entry("suppliers", "ADMIN", "SUPPLIERS", "Proveedores", "Datos de compra y contacto"),
      entry("purchase-orders", "ADMIN", "PURCHASE_ORDERS", "Pedidos", "Qué pedir a cada proveedor"),
      entry("waste", "CASHIER", "WASTE", "Mermas y Pérdidas", "Bajas y mermas operativas"),
      entry(
        "production",
        "ADMIN",
        "PRODUCTION",
        "Recetas & Producción",
        "Fichas técnicas y hornadas del taller",
      ),
      entry(
        "physical-inv",
        "ADMIN",
        "PHYSICAL_INVENTORY",
        "Inventario Semanal",
        "Conteos físicos y conciliación",
      ),
      entry(
        "invoices",
        "ADMIN",
        "INVOICES",
        "Facturas Proveedores",
        "Registro de compras y facturas",
      ),
    ],
  },
  {
    key: "tax",
    title: "Finanzas, Tributación y Reportes",
    entries: [
      entry(
        "sales-analytics",
        "ADMIN",
        "SALES_ANALYTICS",
        "Ventas por Período",
        "Informes de facturación por fecha",
      ),
      entry("reports", "ADMIN", "REPORTS", "Reportes & Balances", "Métricas y estados financieros"),
      entry(
        "accounting",
        "ADMIN",
        "ACCOUNTING",
        "Contabilidad & SIRE",
        "Cumplimiento tributario SUNAT",
      ),
      entry("audit-hub", "ADMIN", "AUDIT_HUB", "Auditoría Integral", "Trazabilidad de operaciones"),
      entry(
        "settings",
        "ADMIN",
        "SETTINGS",
        "Personalización del negocio",
        "Identidad visual de comprobantes",
      ),
      entry(
        "sales-goals",
        "ADMIN",
        "SALES_GOALS",
        "Metas de Ventas",
        "Seguimiento de objetivos y ranking",
      ),
    ],
  },
];
