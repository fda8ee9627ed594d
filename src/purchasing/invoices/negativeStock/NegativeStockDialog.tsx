/*
 * Lists the products whose stock is below zero, each with its stock and how long it has been so,
 * and lets the waiting time for the warning be changed. That time is read once in the dialog and
 * handed to both the rows and AlertDaysField, so a change that is saved reaches the badges and the
 * marked option together.
 */
import { PackageCheck, PackageMinus } from "lucide-react";
import { useId } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { ModalShell } from "#app/widgets/ModalShell";
import { PhoneListGroup, PhoneListRow } from "#app/widgets/PhoneList";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { roundTo } from "#core/db/money/numbers";
import {
  isNegativeAlertDue,
  type NegativeStockEntry,
  wholeDaysSince,
} from "#stock/negativeStockRules";
import { AlertDaysField } from "./AlertDaysField";
import styles from "./NegativeStockDialog.module.css";
import { useAlertDays } from "./useAlertDays";

interface NegativeStockDialogProps {
  /**
   * Shown in the order given; an empty list is replaced by a sentence.
   */
  entries: readonly NegativeStockEntry[];
  onClose: () => void;
  /**
   * Without it the dialog has no button that leads to the reception of goods.
   */
  onNavigateToReception?: (() => void) | undefined;
}

export function NegativeStockDialog(props: NegativeStockDialogProps) {
  const { entries, onClose, onNavigateToReception } = props;
  // Comes from a live query, so the rows are drawn again after AlertDaysField has saved, without a
  // callback between the two.
  const alertDays = useAlertDays();
  return (
    <ModalShell
      id={useId()}
      title="Productos en negativo"
      icon={PackageMinus}
      onClose={onClose}
      footer={
        onNavigateToReception && (
          <ActionButton
            label="Ingresar nueva mercadería"
            icon={PackageCheck}
            onClick={onNavigateToReception}
          />
        )
      }
    >
      <div className={styles.content}>
        <p>
          Estos productos se vendieron antes de ingresar su factura. Ingresa la factura de compra y
          el stock se corrige solo.
        </p>
        {entries.length === 0 ? (
          <p className={styles.none}>No hay productos en negativo.</p>
        ) : (
          <PhoneListGroup label="Productos en negativo">
            {entries.map((entry) => (
              <PhoneListRow
                key={entry.id}
                title={entry.name}
                subtitle={<TimeBelowZero entry={entry} alertDays={alertDays} />}
                trailing={
                  <span className={styles.stock}>
                    {roundTo(entry.currentStock, 3)} {entry.unit}
                  </span>
                }
              />
            ))}
          </PhoneListGroup>
        )}
        <AlertDaysField alertDays={alertDays} />
      </div>
    </ModalShell>
  );
}

/**
 * The text under a product's name: a warning badge once the alert is due, plain text before that.
 */
function TimeBelowZero(props: { entry: NegativeStockEntry; alertDays: number }) {
  // Measured at the moment of drawing, so the count moves on with the next render, not by itself.
  const days = wholeDaysSince(props.entry.negativeSince, new Date());
  const text = `${days} ${days === 1 ? "día" : "días"}`;
  // Asked first, so a due alert wins over the plain text. While it isn't due, 0 days reads "Desde
  // hoy", 1 reads "1 día" and 4 reads "4 días".
  if (isNegativeAlertDue(days, props.alertDays)) {
    return <StatusBadge variant="warning">Hace {text} sin factura</StatusBadge>;
  }
  return days === 0 ? "Desde hoy" : text;
}
