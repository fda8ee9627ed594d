import type { ApprovalAction, ApprovalRequest } from "#core/db/records/approvalRequest";

export const approvalActionLabels: Readonly<Record<ApprovalAction, string>> = {
  CANCEL_SALE: "Anular venta",
  CHANGE_PAYMENT: "Cambiar metodo de pago",
  CASH_WITHDRAWAL: "Retiro de efectivo",
  OPENING_MISMATCH: "Apertura con fondo distinto",
  DEVICE_ACCESS: "Acceso de equipo",
  KIOSK_EXIT: "Salir del modo kiosco",
  MASS_DELETION: "Eliminar muchos registros",
};

type Tone = "warning" | "brand" | "success" | "danger";

export const approvalStatusChips: Readonly<
  Record<ApprovalRequest["status"], { readonly label: string; readonly tone: Tone }>
> = {
  PENDING: { label: "Pendiente", tone: "warning" },
  APPROVED: { label: "Aprobada", tone: "brand" },
  APPLIED: { label: "Aplicada", tone: "success" },
  REJECTED: { label: "Rechazada", tone: "danger" },
  FAILED: { label: "No se pudo aplicar", tone: "danger" },
};
