import { StatusBadge } from "#app/widgets/StatusBadge";
import { openingDifferences } from "#cash/openingRules";
import { countedDrawers } from "#cash/shiftFigureRules";
import type { KnownShift } from "#cash/shiftTotalsRules";
import { moneyText } from "#core/db/money/soles";
import styles from "./DrawerDifferences.module.css";
import { signedAmount } from "./shiftTextRules";

/** How a drawer came out at its close, in each currency, and whether it began with another fund than it should. */
export function DrawerDifferences({ shift }: { shift: KnownShift }) {
  return (
    <span className={styles.differences}>
      <ClosingDifferences shift={shift} />
      {openingDifferences(shift).map(({ symbol, difference }) => (
        <span key={symbol} className={styles.opening}>
          Apertura {difference > 0 ? "+" : "-"}
          {moneyText(Math.abs(difference), symbol)}
        </span>
      ))}
    </span>
  );
}

function ClosingDifferences({ shift }: { shift: KnownShift }) {
  if (shift.status !== "CLOSED") return null;
  const wrong = countedDrawers(shift).filter(({ difference }) => difference !== 0);
  if (wrong.length === 0) return <StatusBadge variant="success">Exacto</StatusBadge>;
  return wrong.map(({ symbol, difference }) => (
    <StatusBadge key={symbol} variant={Number(difference) < 0 ? "danger" : "warning"}>
      {difference === null ? `${symbol} sin contar` : signedAmount(difference, symbol)}
    </StatusBadge>
  ));
}
