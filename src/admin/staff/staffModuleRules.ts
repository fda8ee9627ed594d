import type { PermissionId } from "../modules/modulePermissionRules";

export interface StaffModule {
  readonly id: PermissionId;
  readonly name: string;
  readonly description: string;
}

/** What can be granted to a member of staff, in the order in which the form lists it. */
export const staffModuleCatalogue: readonly StaffModule[] = [
  { id: "POS", name: "Punto de Venta", description: "Cobro rapido y catalogo en mostrador" },
  {
    id: "SALON",
    name: "Salón de Mesas",
    description: "Mesas, pedidos y cocina; quien tiene Punto de Venta tambien entra",
  },
  {
    id: "SALES",
    name: "Ventas & Facturas",
    description: "Historial de comprobantes y ventas",
  },
  {
    id: "SALES_GOALS",
    name: "Metas de Ventas",
    description: "Metas mensuales y evolucion de ventas",
  },
  {
    id: "COMBOS",
    name: "Packs y Combos",
    description: "Crear y armar combos; los cajeros los venden desde el POS sin este permiso",
  },
  {
    id: "SHIFT_AUDIT",
    name: "Arqueo & Cierre de Caja",
    description: "Cuadre de turno y corte Z",
  },
  {
    id: "CASH_MOVEMENT",
    name: "Retiro / Entrada de Caja",
    description: "Registrar salidas por pagos o entradas de sencillo",
  },
  {
    id: "PRODUCTS",
    name: "Productos & Precios",
    description: "Crear productos, insumos y cambiar precios",
  },
  {
    id: "INVENTORY",
    name: "Inventario",
    description: "Almacen de insumos y vitrina de tienda",
  },
  {
    id: "RECEPTION",
    name: "Recepcion de Mercaderia",
    description: "Registro de compras e ingreso de insumos de proveedores",
  },
  {
    id: "TRANSFERS",
    name: "Traslados de Tienda",
    description: "Despacho, transitos y recepcion en sucursales",
  },
  {
    id: "PHYSICAL_INVENTORY",
    name: "Inventario Semanal",
    description: "Conteo fisico de existencias y actas de auditoria",
  },
  {
    id: "AUDIT_HUB",
    name: "Auditoria Integral",
    description: "Supervision consolidada de cajas, inventarios y movimientos",
  },
  {
    id: "SALES_ANALYTICS",
    name: "Ventas por Periodo",
    description: "Analisis detallado de ventas por dia, semana y mes",
  },
  {
    id: "WASTE",
    name: "Mermas y Perdidas",
    description: "Bajas por horno, rotura o vencimiento",
  },
  {
    id: "PRODUCTION",
    name: "Recetas & Produccion",
    description: "Fichas tecnicas y hornadas del taller",
  },
  {
    id: "CRM",
    name: "Clientes & Mayoristas",
    description: "Directorio de clientes y compras",
  },
  {
    id: "FIADOS",
    name: "Fiados",
    description:
      "Ventas al credito, abonos y aviso de mora; el negocio lo activa aparte de Clientes",
  },
  {
    id: "SERVICE_ORDERS",
    name: "Servicio tecnico",
    description: "Recibir equipos, presupuestar, cambiar estados y avisar al cliente",
  },
  {
    id: "REPORTS",
    name: "Reportes & Balances",
    description: "Metricas de ventas y finanzas",
  },
  {
    id: "TERMINALS",
    name: "Terminales y Cajas",
    description: "Activar y desactivar cajas de las tiendas que administra",
  },
  {
    id: "ACCOUNTING",
    name: "Contabilidad & SIRE",
    description: "Liquidacion tributaria F621, RVIE, RCE y paquete contable",
  },
];
