import type { PurchaseStatus } from "#core/db/records/purchase";

export const purchaseStatusLabels: Readonly<Record<PurchaseStatus, string>> = {
  DRAFT: "Borrador",
  RFQ: "Solicitud de presupuesto",
  RFQ_SENT: "Solicitud enviada",
  ORDERED: "Orden de compra",
  PARTIAL: "Recibida parcial",
  RECEIVED: "Recibida",
  CANCELLED: "Cancelada",
};

const purchaseStatusTransitions: Readonly<Record<PurchaseStatus, readonly PurchaseStatus[]>> = {
  DRAFT: ["RFQ", "CANCELLED"],
  RFQ: ["RFQ_SENT", "ORDERED", "CANCELLED"],
  RFQ_SENT: ["ORDERED", "CANCELLED"],
  ORDERED: ["PARTIAL", "RECEIVED", "CANCELLED"],
  PARTIAL: ["RECEIVED", "CANCELLED"],
  RECEIVED: [],
  CANCELLED: [],
};

export const nextPurchaseStatuses = (status: PurchaseStatus): readonly PurchaseStatus[] =>
  purchaseStatusTransitions[status];

/** Whether a person may move the order there. Only goods that come in make it partly or wholly received. */
export const canSetPurchaseStatus = (from: PurchaseStatus, to: PurchaseStatus): boolean =>
  to !== "PARTIAL" && to !== "RECEIVED" && nextPurchaseStatuses(from).includes(to);

export const isEditablePurchaseStatus = (status: PurchaseStatus): boolean =>
  status === "DRAFT" || status === "RFQ" || status === "RFQ_SENT";

/** From here on its document is an order, no longer a request for a quotation. */
export const isOrderedPurchaseStatus = (status: PurchaseStatus): boolean =>
  isOpenForReception(status) || status === "RECEIVED";

/** Its goods are on their way. */
export const isOpenForReception = (status: PurchaseStatus): boolean =>
  status === "ORDERED" || status === "PARTIAL";
