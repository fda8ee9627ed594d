/*
 * Shows an order's status as a badge; statuses that `looks` doesn't list get the "brand" variant.
 */
import { StatusBadge, type StatusVariant } from "#app/widgets/StatusBadge";
import type { PurchaseStatus } from "#core/db/records/purchase";
import { purchaseStatusLabels } from "./orderStatusRules";

const looks: Readonly<Partial<Record<PurchaseStatus, StatusVariant>>> = {
  CANCELLED: "danger",
  DRAFT: "neutral",
};

export const OrderStatusBadge = ({ status }: { status: PurchaseStatus }) => (
  <StatusBadge variant={looks[status] ?? "brand"}>{purchaseStatusLabels[status]}</StatusBadge>
);
