/*
 * Turns a transfer's status into a badge by looking up its label and variant in one table.
 */
import { StatusBadge, type StatusVariant } from "#app/widgets/StatusBadge";
import type { TransferStatus } from "#core/db/records/transfer";

/**
 * Record makes the compiler ask for an entry per status, so a status added to the type can't be
 * forgotten here.
 */
const looks: Readonly<Record<TransferStatus, readonly [label: string, variant: StatusVariant]>> = {
  EN_TRANSITO: ["En Tránsito", "warning"],
  RECIBIDO: ["Recibido Conforme", "success"],
  DISCREPANCIA: ["Discrepancia", "danger"],
  CANCELADO: ["Cancelado", "neutral"],
};

interface TransferStatusBadgeProps {
  status: TransferStatus;
  /** Where the list has words of its own. */
  label?: string;
}

export function TransferStatusBadge({ status, label }: TransferStatusBadgeProps) {
  const [ownLabel, variant] = looks[status];
  return <StatusBadge variant={variant}>{label ?? ownLabel}</StatusBadge>;
}
