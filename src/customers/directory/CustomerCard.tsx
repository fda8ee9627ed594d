import { History, Pencil } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { IconButton } from "#app/widgets/IconButton";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { formatMoney } from "#core/db/money/cents";
import type { Customer } from "#core/db/records/customer";
import type { Sale } from "#core/db/records/sale";
import styles from "./CustomerCard.module.css";
import { customerTypeLabels, documentText } from "./customerTextRules";
import { purchasedCents } from "./purchaseRules";

interface CustomerCardProps {
  customer: Customer;
  /** All of the customer. */
  sales: readonly Sale[];
  onHistory: () => void;
  /** Missing for somebody who only looks. */
  onEdit: (() => void) | undefined;
}

export function CustomerCard({ customer, sales, onHistory, onEdit }: CustomerCardProps) {
  const { name, customerType, phone, documentNumber, notes } = customer;
  return (
    <li aria-label={name} className={styles.card}>
      <div className={styles.top}>
        <StatusBadge variant={customerType === "WHOLESALE" ? "brand" : "neutral"} dot={false}>
          {customerTypeLabels[customerType]}
        </StatusBadge>
        {onEdit && <IconButton icon={Pencil} label="Editar cliente" onClick={onEdit} />}
      </div>
      <div className={styles.person}>
        <h3>{name}</h3>
        {phone && <span>{phone}</span>}
        {documentNumber && <span>{documentText(documentNumber)}</span>}
        {notes && <span className={styles.notes}>"{notes}"</span>}
      </div>
      <dl className={styles.figures}>
        <div>
          <dt>Total Compras</dt>
          <dd>{formatMoney(purchasedCents(sales))}</dd>
        </div>
        <div>
          <dt>Tickets</dt>
          <dd>{ticketCount(sales)}</dd>
        </div>
      </dl>
      <footer className={styles.actions}>
        <ActionButton
          label="Historial"
          icon={History}
          variant="secondary"
          size="sm"
          title="Ver historial de compras"
          onClick={onHistory}
        />
        {onEdit && (
          <ActionButton
            label="Editar"
            icon={Pencil}
            variant="secondary"
            size="sm"
            title="Editar ficha"
            onClick={onEdit}
          />
        )}
      </footer>
    </li>
  );
}

export const ticketCount = ({ length }: readonly Sale[]): string =>
  `${length} ${length === 1 ? "ticket" : "tickets"}`;
