import type { ModuleId } from "#admin/modules/modulePermissionRules";
import { hasSalonModule, hasServiceOrdersModule } from "#admin/modules/storeModuleRules";
import type { BusinessType } from "#core/db/records/tenant";

/** What the platform's owner can give a business. The others every business has, or they come with one of these. */
export type GivenModuleId = Exclude<
  ModuleId,
  "INVOICES" | "SUPPLIERS" | "PURCHASE_ORDERS" | "MANAGE_STORES" | "TERMINALS" | "SETTINGS"
>;

const catalog: Readonly<
  Record<GivenModuleId, readonly [label: string, category: string, note: string]>
> = {
  POS: ["Punto de Venta (POS)", "Ventas", "Cobro rapido y caja mostrador"],
  SALES: ["Ventas & Facturacion", "Ventas", "Comprobantes y boletas"],
  SALES_GOALS: ["Metas de Ventas", "Ventas", "Metas mensuales y evolucion de ventas"],
  COMBOS: ["Packs y Combos", "Ventas", "Combos con precio promocional y recomendaciones"],
  SALON: ["Salon de Mesas", "Ventas", "Mesas, cuentas abiertas y cocina"],
  SERVICE_ORDERS: ["Servicio tecnico", "Ventas", "Ordenes de reparacion, presupuesto y entrega"],
  SHIFT_AUDIT: ["Caja & Arqueos", "Caja", "Apertura y cierre ciego"],
  PRODUCTS: ["Catalogo & Precios", "Operaciones", "Maestro de productos y precios"],
  INVENTORY: ["Inventario de Almacen", "Almacen", "Kardex, existencias, proveedores y pedidos"],
  RECEPTION: ["Recepcion de Mercaderia", "Almacen", "Ingreso con factura proveedor"],
  TRANSFERS: ["Traslados entre Tiendas", "Almacen", "Despacho, transitos y cotejo"],
  PHYSICAL_INVENTORY: ["Inventario Semanal Fisico", "Auditoria", "Auditoria y actas de conteo"],
  AUDIT_HUB: ["Auditoria Integral", "Auditoria", "Supervision consolidada global"],
  SALES_ANALYTICS: ["Ventas por Periodo", "Finanzas", "Analisis temporal y ticket promedio"],
  PRODUCTION: ["Recetas & Produccion", "Taller", "Formulas y ordenes de horneado"],
  CRM: ["Clientes", "Gestion", "Directorio e historial de clientes"],
  FIADOS: ["Fiados", "Gestion", "Ventas al credito y cobranza"],
  WASTE: ["Mermas y Perdidas", "Almacen", "Bajas por vencimiento o rotura"],
  REPORTS: ["Reportes Financieros", "Finanzas", "Balances y exportaciones"],
  USERS: ["Personal & Cajeros", "Gestion", "Roles, pines y permisos de acceso"],
  ACCOUNTING: [
    "Contabilidad & SIRE SUNAT",
    "Finanzas",
    "RVIE, RCE, liquidacion F621 y paquete contador",
  ],
};

export const moduleCatalog = Object.entries(catalog).map(([key, [label, category, note]]) => ({
  key: key as GivenModuleId,
  label,
  category,
  note,
}));

/** Only some trades have these from the start. */
const modulesOfTrades: readonly ModuleId[] = ["COMBOS", "SALON", "SERVICE_ORDERS", "PRODUCTION"];

type Trade = BusinessType | undefined;

/** What a business of this trade has while nobody chose anything else. */
export const defaultModulesFor = (type: Trade): ModuleId[] => [
  ...moduleCatalog.map(({ key }) => key).filter((key) => !modulesOfTrades.includes(key)),
  ...(type === "PANADERIA" ? (["PRODUCTION"] as const) : []),
  ...(hasSalonModule(type, []) ? (["SALON"] as const) : []),
  ...(hasServiceOrdersModule(type, []) ? (["SERVICE_ORDERS"] as const) : []),
];

/** Only bakeries bake. */
export const isModuleAvailableFor = (key: string, type: Trade): boolean =>
  key !== "PRODUCTION" || type === "PANADERIA";

export const modulesForBusinessType = <Module extends { readonly key: string }>(
  catalog: readonly Module[],
  type: Trade,
): Module[] => catalog.filter(({ key }) => isModuleAvailableFor(key, type));

export const moduleLabel = (key: string): string =>
  moduleCatalog.find((module) => module.key === key)?.label ?? key;
