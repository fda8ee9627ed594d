import {
  ArrowLeftRight,
  Banknote,
  Building2,
  Calculator,
  ChartColumn,
  ChartPie,
  ChefHat,
  CirclePlus,
  ClipboardCheck,
  ClipboardList,
  Crown,
  FileText,
  Gift,
  IdCard,
  Landmark,
  MonitorSmartphone,
  NotebookPen,
  Package,
  PackageCheck,
  ReceiptText,
  Settings,
  ShieldCheck,
  ShoppingCart,
  Tag,
  Target,
  Trash2,
  Truck,
  Users,
  Utensils,
  Wrench,
} from "lucide-react";
import type { IconComponent } from "#app/widgets/icon";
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
  readonly onRequestCashMovement?: () => void;
  readonly onRequestAddStore?: () => void;
}

/** Every tile there is, in the order in which homes show them. */
export function buildLauncherApps(callbacks: LauncherCallbacks): LauncherApp[] {
  const { hasOpenShift, onNavigate, onRequestOpenShift } = callbacks;
  const { onRequestCashMovement, onRequestAddStore } = callbacks;
  return [
    tile("pos", "Punto de Venta", ShoppingCart, "POS"),
    tile("salon", "Salón", Utensils, "SALON"),
    tile("service-orders", "Servicio técnico", Wrench, "SERVICE_ORDERS"),
    tile("sales", "Ventas", ReceiptText, "SALES"),
    tile("sales_analytics", "Ventas por Período", ChartColumn, "SALES_ANALYTICS"),
    {
      id: "cash_shift",
      name: hasOpenShift ? "Arqueo / Cerrar Caja" : "Abrir Turno de Caja",
      icon: Calculator,
      targetView: "SHIFT_AUDIT",
      action: () => (hasOpenShift ? onNavigate("SHIFT_AUDIT") : onRequestOpenShift()),
    },
    {
      id: "cash_movement",
      name: "Retiro / Entrada",
      icon: Banknote,
      action: () => onRequestCashMovement?.(),
    },
    tile("products", "Productos & Precios", Tag, "PRODUCTS"),
    tile("inventory", "Inventario", Package, "INVENTORY"),
    tile("reception", "Recepción de Mercadería", PackageCheck, "RECEPTION"),
    tile("suppliers", "Proveedores", Truck, "SUPPLIERS"),
    tile("purchase-orders", "Pedidos", ClipboardList, "PURCHASE_ORDERS"),
    tile("waste", "Mermas y Pérdidas", Trash2, "WASTE"),
    tile("crm", "Clientes", Users, "CRM"),
    tile("fiados", "Fiados", NotebookPen, "FIADOS"),
    tile("reports", "Reportes & Balances", ChartPie, "REPORTS"),
    tile("users", "Personal & Cajeros", IdCard, "USERS"),
    tile("settings", "Personalización del negocio", Settings, "SETTINGS"),
    {
      id: "add_store",
      name: "Agregar Tienda",
      icon: CirclePlus,
      ...(onRequestAddStore && { action: onRequestAddStore }),
    },
    tile("manage_stores", "Administrar Tiendas", Building2, "MANAGE_STORES"),
    tile("terminals", "Terminales & Cajas", MonitorSmartphone, "TERMINALS"),
    tile("accounting", "Contabilidad & SIRE", Landmark, "ACCOUNTING"),
    tile("production", "Recetas & Producción", ChefHat, "PRODUCTION"),
    tile("invoices", "Facturas Proveedores", FileText, "INVOICES"),
    tile("transfers", "Traslados de Tienda", ArrowLeftRight, "TRANSFERS"),
    tile("physical_inventory", "Inventario Físico", ClipboardCheck, "PHYSICAL_INVENTORY"),
    tile("audit_hub", "Auditoría Integral", ShieldCheck, "AUDIT_HUB"),
    tile("superadmin", "SuperAdmin SaaS", Crown, "SUPERADMIN"),
    tile("sales_goals", "Metas de Ventas", Target, "SALES_GOALS"),
    tile("combos", "Packs y Combos", Gift, "COMBOS"),
  ];
}

const tile = (id: string, name: string, icon: IconComponent, targetView: ViewId): LauncherApp => ({
  id,
  name,
  icon,
  targetView,
});
