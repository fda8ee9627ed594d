import { Pencil, Trash2 } from "lucide-react";
import { classNames } from "#app/widgets/classNames";
import { IconButton } from "#app/widgets/IconButton";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { formatMoney } from "#core/db/money/cents";
import type { UserId } from "#core/db/records/ids";
import type { ServiceOrderLine, ServiceStatus } from "#core/db/records/serviceOrder";
import { pendingPartPurchases } from "../outsideParts/partPurchaseRules";
import { lineDetailText } from "./lineTextRules";
import styles from "./ServiceLineRow.module.css";
import { isLineActive, lineNetCents } from "./serviceLineRules";

interface ServiceLineRowProps {
  line: ServiceOrderLine;
  /** How far the repair is. */
  status: ServiceStatus;
  canWrite: boolean;
  nameOf: (id: UserId) => string;
  /** Who agreed that it was voided. */
  authorizedBy: UserId | undefined;
  onEdit: () => void;
  onVoid: () => void;
  /** Missing where nobody can say any more how a part was paid. */
  onPayPart?: (() => void) | undefined;
}

export function ServiceLineRow(props: ServiceLineRowProps) {
  const { line, status, canWrite, nameOf, authorizedBy, ...on } = props;
  const { description, saleId } = line;
  const isActive = isLineActive(line);
  const isUnpaidPart = pendingPartPurchases([line]).length > 0;
  return (
    <li className={classNames(styles.row, !isActive && styles.voided)}>
      <div className={styles.texts}>
        <strong>{description}</strong>
        <span className={styles.detail}>{lineDetailText(line, status, nameOf, authorizedBy)}</span>
        {isUnpaidPart && on.onPayPart && (
          <button type="button" className={styles.link} onClick={on.onPayPart}>
            Ya lo compré
          </button>
        )}
      </div>
      {!isActive && <StatusBadge variant="danger">Anulada</StatusBadge>}
      {isActive && saleId && <StatusBadge variant="success">Cobrada</StatusBadge>}
      <span className={styles.amount}>{formatMoney(lineNetCents(line))}</span>
      {canWrite && isActive && !saleId && (
        <span className={styles.buttons}>
          <IconButton icon={Pencil} label={`Corregir ${description}`} onClick={on.onEdit} />
          <IconButton icon={Trash2} label={`Anular ${description}`} onClick={on.onVoid} />
        </span>
      )}
    </li>
  );
}
