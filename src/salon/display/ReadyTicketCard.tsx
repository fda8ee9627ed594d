import { CircleCheck } from "lucide-react";
import type { TicketCardProps } from "./KitchenTicketCard";
import { handedOverText } from "./kitchenCardRules";
import styles from "./TicketCard.module.css";
import { TicketTags } from "./TicketTags";

/** A ticket whose dishes wait to be served. */
export function ReadyTicketCard(props: Omit<TicketCardProps, "isReadOnly">) {
  const { card, productNames, stationName, waiterName } = props;
  const { ticket, lines } = card;
  return (
    <article
      aria-label={`Comanda de ${ticket.label} para ${stationName}`}
      className={styles.readyCard}
    >
      <h3 className={styles.readyTitle}>
        <CircleCheck size="1em" role="img" aria-label="Lista" />
        {ticket.label}
      </h3>
      <TicketTags card={card} />
      <p className={styles.people}>{[stationName, waiterName].filter(Boolean).join(" · ")}</p>
      <p>{handedOverText(lines, ticket.stationId, productNames)}</p>
    </article>
  );
}
