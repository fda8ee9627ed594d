import { StatusBadge, type StatusVariant } from "#app/widgets/StatusBadge";
import type { Sale } from "#core/db/records/sale";
import { type StatusTone, sunatStatusLabel } from "./sunatStatusRules";

const badgeVariants: Readonly<Record<StatusTone, StatusVariant>> = {
  ok: "success",
  warn: "warning",
  danger: "danger",
  neutral: "neutral",
};

/** Nothing for a sale without an electronic document. */
export function SunatStatusBadge({ sale }: { sale: Sale }) {
  const status = sunatStatusLabel(sale, Date.now());
  return (
    status && (
      <span title={status.detail}>
        <StatusBadge variant={badgeVariants[status.tone]}>{status.label}</StatusBadge>
      </span>
    )
  );
}
