import type { ViewId } from "../accessRules/viewRules";
import { moduleRegistry } from "../views/moduleRegistry";

/** Titles of the desktop that differ from the module's own. */
const topBarLabels: Partial<Record<ViewId, string>> = {
  POS: "Punto de venta",
  SALES: "Ventas & Facturación",
  SALES_ANALYTICS: "Ventas por período",
  SHIFT_AUDIT: "Arqueo & Turno de caja",
  TRANSFERS: "Traslados entre tiendas",
  WASTE: "Mermas y pérdidas",
  MANAGE_STORES: "Administración de tiendas",
  ACCOUNTING: "Contabilidad & SIRE",
  PRODUCTION: "Recetas & Producción",
  PHYSICAL_INVENTORY: "Inventario físico semanal",
  AUDIT_HUB: "Auditoría integral",
  INVOICES: "Facturas de proveedores",
  SUPERADMIN: "Panel SuperAdmin SaaS",
};

export const topBarTitle = (view: string): string =>
  topBarLabels[view as ViewId] ?? moduleRegistry.get(view)?.label ?? view;
