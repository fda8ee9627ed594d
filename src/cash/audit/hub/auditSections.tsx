import {
  ClipboardCheck,
  MonitorSmartphone,
  ReceiptText,
  Trash2,
  Truck,
  Wallet,
} from "lucide-react";
import type { IconComponent } from "#app/widgets/icon";
import type { AuditSectionId } from "./auditFilterRules";

interface AuditSection {
  readonly title: string;
  readonly icon: IconComponent;
  /** The ground on which its icon stands. */
  readonly tint: "brand" | "info" | "sun" | "danger" | "neutral";
}

/** In the order of the overview. */
export const auditSections: Readonly<Record<AuditSectionId, AuditSection>> = {
  CASH_SHIFTS: { title: "Cuadres de caja", icon: Wallet, tint: "brand" },
  PHYSICAL_INVENTORY: { title: "Tomas de inventario", icon: ClipboardCheck, tint: "info" },
  TRANSFERS: { title: "Traslados entre tiendas", icon: Truck, tint: "neutral" },
  PURCHASES: { title: "Recepcion de facturas", icon: ReceiptText, tint: "sun" },
  WASTE: { title: "Mermas y perdidas", icon: Trash2, tint: "danger" },
  TERMINALS: { title: "Seguridad y terminales", icon: MonitorSmartphone, tint: "neutral" },
};

export const auditSectionIds = Object.keys(auditSections) as readonly AuditSectionId[];
