import type { ComponentType, ReactNode } from "react";
import type { ModuleId } from "#admin/modules/modulePermissionRules";
import type { User } from "#core/db/records/user";
import { canOpenModule } from "../accessRules/viewRules";
import { LazyPart } from "../widgets/lazyPart";
import { LazyScreen } from "./LazyScreen";
import type { ViewContext } from "./viewContext";

/** A module as it opens on the screen. */
export interface View extends Screens {
  readonly id: ModuleId;
  readonly label: string;
  readonly isAllowed: (user: User) => boolean;
}

interface Screens {
  readonly render: (context: ViewContext) => ReactNode;
  /** Where phones have a screen of their own. */
  readonly renderPhone?: (context: ViewContext) => ReactNode;
  /** Fetches the code of the screens. */
  readonly preload?: () => Promise<void>;
  /** It adds up the store's sales: it opens once all of them are here. */
  readonly needsAllSales?: boolean;
}

function screen(fetch: () => Promise<ComponentType<{ context: ViewContext }>>): Screens {
  const part = new LazyPart(fetch);
  return {
    render: (context) => <LazyScreen part={part} context={context} />,
    preload: () => part.preload(),
  };
}

const withAllSales = (screens: Screens): Screens => ({ ...screens, needsAllSales: true });

const modules: Readonly<Record<ModuleId, readonly [label: string, screens: Screens]>> = {
  POS: ["Punto de Venta", screen(async () => (await import("./PosView")).PosView)],
  SALON: ["Salón", screen(async () => (await import("./SalonView")).SalonView)],
  SALES: [
    "Ventas & Facturacion",
    withAllSales(screen(async () => (await import("./SalesView")).SalesView)),
  ],
  SHIFT_AUDIT: [
    "Arqueo & Cierre de Caja",
    withAllSales(screen(async () => (await import("./ShiftAuditView")).ShiftAuditView)),
  ],
  INVENTORY: [
    "Control de inventario",
    {
      ...screen(async () => (await import("./InventoryView")).InventoryView),
      renderPhone: screen(async () => (await import("./InventoryView")).InventoryPhoneView).render,
    },
  ],
  PRODUCTS: [
    "Productos & Precios",
    {
      ...screen(async () => (await import("./ProductsView")).ProductsView),
      renderPhone: screen(async () => (await import("./ProductsView")).ProductsPhoneView).render,
    },
  ],
  COMBOS: ["Packs y Combos", screen(async () => (await import("./CombosView")).CombosView)],
  SUPPLIERS: ["Proveedores", screen(async () => (await import("./SuppliersView")).SuppliersView)],
  PURCHASE_ORDERS: [
    "Pedidos",
    screen(async () => (await import("./PurchaseOrdersView")).PurchaseOrdersView),
  ],
  INVOICES: [
    "Facturas de Proveedores",
    screen(async () => (await import("./InvoicesView")).InvoicesView),
  ],
  RECEPTION: [
    "Recepción de mercadería",
    {
      ...screen(async () => (await import("./ReceptionView")).ReceptionView),
      renderPhone: screen(async () => (await import("./ReceptionView")).ReceptionPhoneView).render,
    },
  ],
  CRM: ["Clientes", withAllSales(screen(async () => (await import("./CrmView")).CrmView))],
  FIADOS: ["Fiados", withAllSales(screen(async () => (await import("./FiadosView")).FiadosView))],
  WASTE: ["Mermas y Perdidas", screen(async () => (await import("./WasteView")).WasteView)],
  PRODUCTION: [
    "Taller & Recetas",
    screen(async () => (await import("./ProductionView")).ProductionView),
  ],
  TRANSFERS: [
    "Traslados entre Tiendas",
    screen(async () => (await import("./TransfersView")).TransfersView),
  ],
  PHYSICAL_INVENTORY: [
    "Inventariado Fisico Semanal",
    screen(async () => (await import("./PhysicalInventoryView")).PhysicalInventoryView),
  ],
  SALES_GOALS: [
    "Metas de Ventas",
    screen(async () => (await import("./SalesGoalsView")).SalesGoalsView),
  ],
  SALES_ANALYTICS: [
    "Ventas por Periodo",
    withAllSales(screen(async () => (await import("./SalesAnalyticsView")).SalesAnalyticsView)),
  ],
  REPORTS: [
    "Reportes & Balances",
    withAllSales(screen(async () => (await import("./ReportsView")).ReportsView)),
  ],
  USERS: ["Personal & Cajeros", screen(async () => (await import("./UsersView")).UsersView)],
  TERMINALS: [
    "Terminales & Cajas",
    screen(async () => (await import("./TerminalsView")).TerminalsView),
  ],
  AUDIT_HUB: [
    "Auditoria Integral",
    screen(async () => (await import("./AuditHubView")).AuditHubView),
  ],
  MANAGE_STORES: [
    "Administración de tiendas",
    screen(async () => (await import("./ManageStoresView")).ManageStoresView),
  ],
  ACCOUNTING: [
    "Contabilidad & SIRE",
    screen(async () => (await import("./AccountingView")).AccountingView),
  ],
  SERVICE_ORDERS: [
    "Servicio técnico",
    screen(async () => (await import("./ServiceOrdersView")).ServiceOrdersView),
  ],
  SETTINGS: [
    "Personalización del negocio",
    screen(async () => (await import("./SettingsView")).SettingsView),
  ],
};

const views = Object.entries(modules).map(([id, [label, screens]]): View => {
  const module = id as ModuleId;
  return { id: module, label, isAllowed: (user) => canOpenModule(user, module), ...screens };
});

/** The home and the platform owner's console are none of these views. */
export const moduleRegistry = {
  get: (id: string): View | undefined => views.find((view) => view.id === id),
  getAll: (): readonly View[] => views,
  isAllowed: (id: string, user: User): boolean => moduleRegistry.get(id)?.isAllowed(user) ?? false,
};
