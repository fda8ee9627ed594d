/*
 * Builds the list of permissions that can be granted to staff, each with a Spanish name and a
 * description, from one table keyed by permission id. The key type takes six ids out of
 * PermissionId, and the Record over what remains makes the type check fail when an id has no row
 * or an excluded one gets a row. A new permission therefore has to be either described here or
 * excluded. The list is computed once, when the module loads, and the entry type is derived from
 * it.
 */
import type { PermissionId } from "../modules/modulePermissionRules";

/** What can be granted to a member of staff. The others come with one of these, or are for administrators alone. */
type GrantedId = Exclude<
  PermissionId,
  "INVOICES" | "SUPPLIERS" | "PURCHASE_ORDERS" | "USERS" | "MANAGE_STORES" | "SETTINGS"
>;

/** In the order in which the form lists them. */
const granted: Readonly<Record<GrantedId, readonly [name: string, description: string]>> = {
  POS: ["Punto de Venta", "Cobro rapido y catalogo en mostrador"],
  SALON: ["Salón de Mesas", "Mesas, pedidos y cocina; quien tiene Punto de Venta tambien entra"],
  SALES: ["Ventas & Facturas", "Historial de comprobantes y ventas"],
  SALES_GOALS: ["Metas de Ventas", "Metas mensuales y evolucion de ventas"],
  COMBOS: [
    "Packs y Combos",
    "Crear y armar combos; los cajeros los venden desde el POS sin este permiso",
  ],
  SHIFT_AUDIT: ["Arqueo & Cierre de Caja", "Cuadre de turno y corte Z"],
  CASH_MOVEMENT: ["Retiro / Entrada de Caja", "Registrar salidas por pagos o entradas de sencillo"],
  PRODUCTS: ["Productos & Precios", "Crear productos, insumos y cambiar precios"],
  INVENTORY: ["Inventario", "Almacen de insumos y vitrina de tienda"],
  RECEPTION: ["Recepcion de Mercaderia", "Registro de compras e ingreso de insumos de proveedores"],
  TRANSFERS: ["Traslados de Tienda", "Despacho, transitos y recepcion en sucursales"],
  PHYSICAL_INVENTORY: ["Inventario Semanal", "Conteo fisico de existencias y actas de auditoria"],
  AUDIT_HUB: ["Auditoria Integral", "Supervision consolidada de cajas, inventarios y movimientos"],
  SALES_ANALYTICS: ["Ventas por Periodo", "Analisis detallado de ventas por dia, semana y mes"],
  WASTE: ["Mermas y Perdidas", "Bajas por horno, rotura o vencimiento"],
  PRODUCTION: ["Recetas & Produccion", "Fichas tecnicas y hornadas del taller"],
  CRM: ["Clientes & Mayoristas", "Directorio de clientes y compras"],
  FIADOS: [
    "Fiados",
    "Ventas al credito, abonos y aviso de mora; el negocio lo activa aparte de Clientes",
  ],
  SERVICE_ORDERS: [
    "Servicio tecnico",
    "Recibir equipos, presupuestar, cambiar estados y avisar al cliente",
  ],
  REPORTS: ["Reportes & Balances", "Metricas de ventas y finanzas"],
  TERMINALS: ["Terminales y Cajas", "Activar y desactivar cajas de las tiendas que administra"],
  ACCOUNTING: ["Contabilidad & SIRE", "Liquidacion tributaria F621, RVIE, RCE y paquete contable"],
};

/**
 * Object.entries types its keys as plain strings, so the cast restores GrantedId. The order of the
 * table survives because keys that are not whole numbers keep their order of insertion. The first
 * row becomes id "POS", name "Punto de Venta" and its description.
 */
export const staffModuleCatalogue = Object.entries(granted).map(([id, [name, description]]) => ({
  id: id as GrantedId,
  name,
  description,
}));

/**
 * Taken from the list itself, so a field added to the mapping above appears here without a second
 * declaration.
 */
export type StaffModule = (typeof staffModuleCatalogue)[number];
