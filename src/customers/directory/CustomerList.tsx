import { Pencil, UserPlus, Users } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { useFormFactor } from "#app/widgets/formFactor";
import { IconButton } from "#app/widgets/IconButton";
import { PhoneRecordList } from "#app/widgets/RecordList";
import { useLongList } from "#app/widgets/useLongList";
import { formatMoney } from "#core/db/money/cents";
import type { Customer } from "#core/db/records/customer";
import type { CustomerId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { CustomerCard, ticketCount } from "./CustomerCard";
import styles from "./CustomerCard.module.css";
import { customerTypeLabels, documentText } from "./customerTextRules";
import { purchasedCents } from "./purchaseRules";

interface CustomerListProps {
  customers: readonly Customer[];
  /** Whether the store has any at all, whatever was looked for. */
  hasAny: boolean;
  sales: ReadonlyMap<CustomerId, readonly Sale[]>;
  /** The search and the tab behind the list. */
  listKey: string;
  onHistory: (customer: Customer) => void;
  /** Missing for somebody who only looks; without a customer a new one is registered. */
  onEdit: ((customer?: Customer) => void) | undefined;
}

/** Cards, and rows to press on a phone. */
export function CustomerList(props: CustomerListProps) {
  const { formFactor } = useFormFactor();
  const { onEdit } = props;
  if (props.customers.length === 0) {
    return (
      <EmptyState
        icon={Users}
        title={props.hasAny ? "No se encontraron clientes" : "Todavía no hay clientes"}
        description={
          props.hasAny
            ? "No hay clientes que coincidan con los filtros seleccionados o tu busqueda."
            : "A quien registres lo eliges al vender, y aquí ves lo que compró."
        }
        action={
          onEdit && (
            <ActionButton label="Registrar cliente" icon={UserPlus} onClick={() => onEdit()} />
          )
        }
      />
    );
  }
  return formFactor === "PHONE" ? <CustomerRows {...props} /> : <CustomerCards {...props} />;
}

function CustomerCards({ customers, sales, listKey, onHistory, onEdit }: CustomerListProps) {
  const { visibleItems, end } = useLongList(customers, listKey);
  return (
    <ul aria-label="Clientes" className={styles.cards}>
      {visibleItems.map((customer) => (
        <CustomerCard
          key={customer.id}
          customer={customer}
          sales={sales.get(customer.id) ?? []}
          onHistory={() => onHistory(customer)}
          onEdit={onEdit && (() => onEdit(customer))}
        />
      ))}
      {end}
    </ul>
  );
}

function CustomerRows({ customers, sales, listKey, onHistory, onEdit }: CustomerListProps) {
  return (
    <PhoneRecordList
      label="Clientes"
      items={customers}
      keyOf={({ id }) => id}
      listKey={listKey}
      onOpen={onHistory}
      phoneRow={(customer) => {
        const { name, customerType, phone, documentNumber } = customer;
        const contact = phone ?? (documentNumber && documentText(documentNumber));
        const own = sales.get(customer.id) ?? [];
        return {
          title: name,
          subtitle: `${customerTypeLabels[customerType]} · ${contact ?? "Sin celular"}`,
          more: `${ticketCount(own)} · Total Compras ${formatMoney(purchasedCents(own))}`,
          actions: onEdit && (
            <IconButton icon={Pencil} label={`Editar a ${name}`} onClick={() => onEdit(customer)} />
          ),
        };
      }}
    />
  );
}
