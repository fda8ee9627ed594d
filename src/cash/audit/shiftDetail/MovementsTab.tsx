import { ArrowDownLeft, ArrowLeftRight, ArrowUpRight } from "lucide-react";
import { classNames } from "#app/widgets/classNames";
import { EmptyState } from "#app/widgets/EmptyState";
import { cashMovementReasonLabel, movedText } from "#cash/movements/cashMovementReasonRules";
import { displayDate, displayTime, limaDate } from "#core/calendar";
import type { CashMovement } from "#core/db/records/cashShift";
import styles from "./MovementsTab.module.css";
import { authorizerText } from "./shiftAlertRules";
import type { ShiftDetail } from "./shiftDetailRules";

/** What went into the drawer and out of it besides the sales. */
export function MovementsTab({ detail }: { detail: ShiftDetail }) {
  const { movements, betweenShiftMovements: between } = detail;
  if (movements.length + between.length === 0) {
    return <EmptyState icon={ArrowLeftRight} title="Sin ingresos ni retiros en este turno" />;
  }
  return (
    <div className={styles.lists}>
      {between.length > 0 && (
        <section>
          <h3>Entre turnos, sin turno abierto</h3>
          <MovementList movements={between} hasDays />
        </section>
      )}
      {movements.length > 0 && (
        <section>
          {between.length > 0 && <h3>Durante el turno</h3>}
          <MovementList movements={movements} />
        </section>
      )}
    </div>
  );
}

interface MovementListProps {
  movements: readonly CashMovement[];
  /** They can be of another day than the shift. */
  hasDays?: boolean;
}

const MovementList = ({ movements, hasDays = false }: MovementListProps) => (
  <ul>
    {movements.map((movement) => {
      const { id, type, notes, createdAt, cashierName, authorizedBy } = movement;
      const isEntry = type === "IN";
      const Icon = isEntry ? ArrowDownLeft : ArrowUpRight;
      const day = hasDays && displayDate(limaDate(createdAt)).slice(0, 5);
      const time = [day, displayTime(createdAt)].filter(Boolean).join(" ");
      return (
        <li key={id} className={classNames(styles.movement, isEntry ? styles.in : styles.out)}>
          <span className={styles.icon}>
            <Icon size={20} />
          </span>
          <div className={styles.texts}>
            <strong>{cashMovementReasonLabel(movement)}</strong>
            {notes && <p>{notes}</p>}
            <p className={styles.facts}>
              {time} · Registro {cashierName} · Autorizo {authorizerText(authorizedBy)}
            </p>
          </div>
          <strong className={styles.amount}>
            {isEntry ? "+" : "-"} {movedText(movement)}
          </strong>
        </li>
      );
    })}
  </ul>
);
