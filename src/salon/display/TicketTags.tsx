/*
 * Renders the row of small marks on a ticket card: order type, sequence number, time sent, and
 * badges for a printed ticket or guests who moved. Apart from the time, a mark is left out when
 * its value is missing, and `seq` is compared with undefined so that a 0 would still show.
 */
import { StatusBadge } from "#app/widgets/StatusBadge";
import { limaDateTime } from "#core/calendar";
import { movedText } from "../kitchen/guestPlaceRules";
import { type KitchenCard, orderTypeTags } from "./kitchenCardRules";
import styles from "./TicketCard.module.css";

/** What tells a ticket from others of the same table. */
export function TicketTags({ card }: { card: KitchenCard }) {
  const { ticket, orderType, movedTo } = card;
  // Five characters keep hours and minutes, so "14:00:00" becomes "14:00". The `time` element
  // still carries the full `sentAt`.
  const time = limaDateTime(ticket.sentAt).time.slice(0, 5);
  return (
    <p className={styles.tags}>
      {orderType && <span>{orderTypeTags[orderType]}</span>}
      {ticket.seq !== undefined && <strong>#{ticket.seq}</strong>}
      <time dateTime={ticket.sentAt}>
        <span className="visually-hidden">Hora de envío </span>
        {time}
      </time>
      {ticket.printedAt && <StatusBadge variant="info">Impresa</StatusBadge>}
      {movedTo && <StatusBadge variant="warning">Ahora {movedText(card)}</StatusBadge>}
    </p>
  );
}
