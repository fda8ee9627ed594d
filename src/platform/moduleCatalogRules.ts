import type { ModuleId } from "#admin/modules/modulePermissionRules";
import { hasSalonModule, hasServiceOrdersModule } from "#admin/modules/storeModuleRules";
import type { BusinessType } from "#core/db/records/tenant";

/** A module that the platform's owner can give a business. */
export interface CatalogModule {
  readonly key: ModuleId;
  readonly label: string;
  readonly category: string;
  readonly note: string;
}

const entry = (key: ModuleId, label: string, category: string, note: string): CatalogModule => ({
  key,
  label,
  category,
  note,
});

export const moduleCatalog: readonly CatalogModule[] = [
  entry("POS", "Punto de Venta (POS)", "Ventas", "Cobro rapido y caja mostrador"),
  entry("SALES", "Ventas & Facturacion", "Ventas", "Comprobantes y boletas"),
  entry("SALES_GOALS", "Metas de Ventas", "Ventas", "Metas mensuales y evolucion de ventas"),
  entry("COMBOS", "Packs y Combos", "Ventas", "Combos con precio promocional y recomendaciones"),
  entry("SALON", "Salon de Mesas", "Ventas", "Mesas, cuentas abiertas y cocina"),
  entry(
    "SERVICE_ORDERS",
    "Servicio tecnico",
    "Ventas",
    "Ordenes de reparacion, presupuesto y entrega",
  ),
  entry("SHIFT_AUDIT", "Caja & Arqueos", "Caja", "Apertura y cierre ciego"),
  entry("PRODUCTS", "Catalogo & Precios", "Operaciones", "Maestro de productos y precios"),
  entry(
    "INVENTORY",
    "Inventario de Almacen",
    "Almacen",
    "Kardex, existencias, proveedores y pedidos",
  ),
  entry("RECEPTION", "Recepcion de Mercaderia", "Almacen", "Ingreso con factura proveedor"),
  entry("TRANSFERS", "Traslados entre Tiendas", "Almacen", "Despacho, transitos y cotejo"),
  entry(
    "PHYSICAL_INVENTORY",
    "Inventario Semanal Fisico",
    "Auditoria",
    "Auditoria y actas de conteo",
  ),
  entry("AUDIT_HUB", "Auditoria Integral", "Auditoria", "Supervision consolidada global"),
  entry("SALES_ANALYTICS", "Ventas por Periodo", "Finanzas", "Analisis temporal y ticket promedio"),
  entry("PRODUCTION", "Recetas & Produccion", "Taller", "Formulas y ordenes de horneado"),
  entry("CRM", "Clientes", "Gestion", "Directorio e historial de clientes"),
  entry("FIADOS", "Fiados", "Gestion", "Ventas al credito y cobranza"),
  entry("WASTE", "Mermas y Perdidas", "Almacen", "Bajas por vencimiento o rotura"),
  entry("REPORTS", "Reportes Financieros", "Finanzas", "Balances y exportaciones"),
  entry("USERS", "Personal & Cajeros", "Gestion", "Roles, pines y permisos de acceso"),
  entry(
    "ACCOUNTING",
    "Contabilidad & SIRE SUNAT",
    "Finanzas",
    "RVIE, RCE, liquidacion F621 y paquete contador",
  ),
];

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
