import type { ComponentType, ReactNode } from "react";
import type { ModuleId } from "#admin/modules/modulePermissionRules";
import { ActionButton } from "#app/widgets/ActionButton";
import type { User } from "#core/db/records/user";
import { canOpenModule } from "../accessRules/viewRules";
import { LazyPart } from "../widgets/lazyPart";
import { LazyScreen } from "./LazyScreen";
import { UnavailableModule } from "./UnavailableModule";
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

/** A module that isn't built yet. Replace it by `screen(...)` when it is. */
const notBuiltYet: Screens = {
  render: ({ onBackToApps }) => (
    <UnavailableModule action={<ActionButton label="Volver al inicio" onClick={onBackToApps} />} />
  ),
};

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
  SALES: [
    "Ventas & Facturacion",
    withAllSales(screen(async () => (await import("./SalesView")).SalesView)),
  ],
  INVOICES: ["Facturas de Proveedores", notBuiltYet],
  SALES_ANALYTICS: ["Ventas por Periodo", notBuiltYet],
  SHIFT_AUDIT: [
    "Arqueo & Cierre de Caja",
    withAllSales(screen(async () => (await import("./ShiftAuditView")).ShiftAuditView)),
  ],
  PRODUCTS: ["Productos & Precios", notBuiltYet],
  INVENTORY: ["Control de inventario", notBuiltYet],
  RECEPTION: ["Recepción de mercadería", notBuiltYet],
  PRODUCTION: ["Taller & Recetas", notBuiltYet],
  WASTE: ["Mermas y Perdidas", notBuiltYet],
  TRANSFERS: ["Traslados entre Tiendas", notBuiltYet],
  SUPPLIERS: ["Proveedores", notBuiltYet],
  PURCHASE_ORDERS: ["Pedidos", notBuiltYet],
  PHYSICAL_INVENTORY: ["Inventariado Fisico Semanal", notBuiltYet],
  CRM: ["Clientes", notBuiltYet],
  FIADOS: ["Fiados", notBuiltYet],
  REPORTS: ["Reportes & Balances", notBuiltYet],
  USERS: ["Personal & Cajeros", screen(async () => (await import("./UsersView")).UsersView)],
  MANAGE_STORES: ["Administracion de Tiendas", notBuiltYet],
  TERMINALS: ["Terminales & Cajas", notBuiltYet],
  AUDIT_HUB: ["Auditoria Integral", notBuiltYet],
  ACCOUNTING: ["Contabilidad & SIRE SUNAT", notBuiltYet],
  SETTINGS: [
    "Personalización del negocio",
    screen(async () => (await import("./SettingsView")).SettingsView),
  ],
  SALES_GOALS: ["Metas de Ventas", notBuiltYet],
  COMBOS: ["Packs y Combos", notBuiltYet],
  SALON: ["Salón", notBuiltYet],
  SERVICE_ORDERS: ["Servicio técnico", notBuiltYet],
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
