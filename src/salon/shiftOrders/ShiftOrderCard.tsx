/*
 * Draws one order of the shift as a single button: its title and state, its dishes, and its time,
 * waiter and amounts. Everything comes ready-made in the card entry, and a click goes to onOpen.
 * The aria-label repeats title, state and total, since it replaces the button's inner text for a
 * screen reader.
 */
import { classNames } from "#app/widgets/classNames";
import { StatusBadge, type StatusVariant } from "#app/widgets/StatusBadge";
import { formatMoney } from "#core/db/money/cents";
import { clockText } from "../account/sendGroupRules";
import styles from "./ShiftOrderCard.module.css";
import {
  type ShiftOrderEntry,
  type ShiftOrderState,
  shiftOrderStateLabels,
} from "./shiftOrderRules";

interface ShiftOrderCardProps {
  card: ShiftOrderEntry;
  onOpen: () => void;
}

/**
 * Typed as a full Record, so a new state doesn't compile until it has a colour here.
 */
const stateVariants: Readonly<Record<ShiftOrderState, StatusVariant>> = {
  OPEN: "neutral",
  IN_KITCHEN: "warning",
  READY: "info",
  SERVED: "brand",
  PAID: "success",
  SALE_VOID: "danger",
  VOID: "danger",
};

/** Opens the account. */
export function ShiftOrderCard({ card, onOpen }: ShiftOrderCardProps) {
  // With dishes, a merge text follows them; without dishes it takes their place. A moreDishes of 2
  // adds "y 2 más".
  const { number, place, state, openedAt, waiterName, dishes, moreDishes } = card;
  // A missing number or place drops out together with its separator: null and "Terraza 4" give
  // just "Terraza 4".
  const title = [number, place].filter(Boolean).join(" · ");
  const total = formatMoney(card.totalCents);
  return (
    <button
      type="button"
      aria-label={[title, shiftOrderStateLabels[state], total].join(", ")}
      className={styles.card}
      onClick={onOpen}
    >
      <span className={styles.head}>
        <strong className={styles.title}>{title}</strong>
        <StatusBadge variant={stateVariants[state]}>{shiftOrderStateLabels[state]}</StatusBadge>
      </span>
      <span className={styles.dishes}>
        {dishes.length > 0 ? dishes.join(", ") : (card.mergedText ?? "Sin platos")}
        {moreDishes > 0 && ` y ${moreDishes} más`}
        {dishes.length > 0 && card.mergedText && ` · ${card.mergedText}`}
      </span>
      <span className={styles.foot}>
        <span className={styles.people}>
          {clockText(openedAt)} · {waiterName}
        </span>
        <span className={styles.amounts}>
          <strong className={classNames(styles.total, state === "VOID" && styles.void)}>
            {total}
          </strong>
          {card.unbilledCents > 0 && (
            <span className={styles.owed}>Por cobrar {formatMoney(card.unbilledCents)}</span>
          )}
        </span>
      </span>
    </button>
  );
}
