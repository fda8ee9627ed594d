/*
 * Renders the card that tells a kitchen to stop preparing dishes. It shares its props, tags and
 * dish details with the ordinary ticket card and adds the reason for each void, where one was
 * given. Dismissing is left to the parent through `onDismiss`, as the card keeps no state.
 */
import { ActionButton } from "#app/widgets/ActionButton";
import { classNames } from "#app/widgets/classNames";
import { formerLabels } from "../kitchen/guestPlaceRules";
import { DishDetails, type TicketCardProps } from "./KitchenTicketCard";
import { dishText } from "./kitchenCardRules";
import styles from "./TicketCard.module.css";
import { TicketTags } from "./TicketTags";

interface VoidTicketCardProps extends TicketCardProps {
  /**
   * Called from the "Entendido" button alone, which isn't rendered in read-only mode, so there the
   * card can't be dismissed from here.
   */
  onDismiss: () => void;
}

/** Dishes that nobody wants any more. */
export function VoidTicketCard(props: VoidTicketCardProps) {
  const { card, productNames, stationName, isReadOnly, onDismiss } = props;
  const { ticket, lines } = card;
  // Earlier labels come before the station, as in "antes Mesa 4 · Parrilla". With no earlier label
  // the line is just the station name.
  const former = formerLabels(ticket.label, lines).map((told) => `antes ${told}`);
  return (
    <article
      aria-label={`Anulación de ${ticket.label} para ${stationName}`}
      className={classNames(styles.card, styles.void)}
    >
      <header className={styles.head}>
        <TicketTags card={card} />
        <h3>ANULAR · {ticket.label}</h3>
        <p className={styles.people}>{[...former, stationName].join(" · ")}</p>
      </header>
      <ul aria-label="Platos anulados" className={styles.dishes}>
        {lines.map((line) => (
          <li key={line.id} className={styles.voided}>
            <strong>{dishText(line, productNames)}</strong>
            <DishDetails line={line} stationId={ticket.stationId} />
            {line.voidReason && <span className={styles.detail}>Motivo: {line.voidReason}</span>}
          </li>
        ))}
      </ul>
      {!isReadOnly && (
        <ActionButton variant="secondary" size="lg" label="Entendido" onClick={onDismiss} />
      )}
    </article>
  );
}
