import { HandCoins, History, MessageCircle, SearchX } from "lucide-react";
import { useDeferredValue, useMemo, useState } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { ActionLink } from "#app/widgets/ActionLink";
import { businessDisplayName } from "#app/widgets/displayNameRules";
import { EmptyState } from "#app/widgets/EmptyState";
import { useFormFactor } from "#app/widgets/formFactor";
import { PhoneSearchField } from "#app/widgets/PhoneSearchField";
import { CellLines, type Column, RecordTable } from "#app/widgets/RecordList";
import { SearchInput } from "#app/widgets/SearchInput";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { useLongList } from "#app/widgets/useLongList";
import { moneyText } from "#core/db/money/soles";
import type { CustomerId } from "#core/db/records/ids";
import { customerSearchHint, searchCustomers } from "../customerSearchRules";
import { debtReminderLink } from "../ledger/debtReminder";
import { type Debtor, debtStatusLabels } from "../ledger/receivablesRules";
import styles from "./ReceivablesView.module.css";
import type { CreditData } from "./useCreditData";

interface ReceivablesViewProps {
  credit: CreditData;
  /** Missing for somebody who only looks. */
  onPay: ((id: CustomerId) => void) | undefined;
  onHistory: (id: CustomerId) => void;
}

/** Who owes the store, the longest first. */
export function ReceivablesView(props: ReceivablesViewProps) {
  const isPhone = useFormFactor().formFactor === "PHONE";
  const [search, setSearch] = useState("");
  const searched = useDeferredValue(search);
  const debtors = useMemo(() => searchDebtors(props.credit, searched), [props.credit, searched]);
  if (props.credit.portfolio.debtors.length === 0) {
    return (
      <EmptyState
        icon={HandCoins}
        title="Nadie te debe"
        description="Los fiados que registres aparecerán aquí con su saldo y sus días."
      />
    );
  }
  const list = { ...props, debtors, listKey: searched };
  return (
    <>
      {isPhone ? (
        <PhoneSearchField label={customerSearchHint} value={search} onChange={setSearch} />
      ) : (
        <SearchInput placeholder={customerSearchHint} value={search} onChange={setSearch} />
      )}
      {debtors.length === 0 && (
        <EmptyState
          icon={SearchX}
          title="Nadie así te debe"
          description="Busca otra parte de su nombre o su celular. Quien ya pagó todo está en Historial."
        />
      )}
      {debtors.length > 0 && (isPhone ? <DebtorCards {...list} /> : <DebtorTable {...list} />)}
    </>
  );
}

function searchDebtors({ portfolio, ledgers }: CreditData, search: string): readonly Debtor[] {
  const customers = ledgers.map(({ customer }) => customer);
  const found = new Set(searchCustomers(customers, search).map(({ id }) => id));
  return portfolio.debtors.filter(({ customerId }) => found.has(customerId));
}

interface DebtorListProps extends ReceivablesViewProps {
  debtors: readonly Debtor[];
  listKey: string;
}

const listLabel = "Clientes que deben";

function DebtorTable(props: DebtorListProps) {
  const { ledgerById } = props.credit;
  const columns: readonly Column<Debtor>[] = [
    {
      title: "Cliente",
      cell: ({ name, customerId }) => (
        <CellLines isBold title={name} detail={ledgerById.get(customerId)?.customer.phone} />
      ),
    },
    {
      title: "Debe",
      isNumeric: true,
      cell: ({ balance }) => <strong>{moneyText(balance)}</strong>,
    },
    { title: "Sin pagar", cell: ({ days }) => daysText(days) },
    { title: "Estado", cell: (debtor) => <DebtBadge debtor={debtor} /> },
    {
      title: "Acciones",
      isNumeric: true,
      cell: (debtor) => (
        <div className={styles.actions}>
          <DebtorActions {...props} debtor={debtor} />
        </div>
      ),
    },
  ];
  return (
    <RecordTable
      label={listLabel}
      items={props.debtors}
      listKey={props.listKey}
      keyOf={({ customerId }) => customerId}
      columns={columns}
    />
  );
}

function DebtorCards(props: DebtorListProps) {
  const { ledgerById } = props.credit;
  const { visibleItems, end } = useLongList(props.debtors, props.listKey);
  return (
    <ul aria-label={listLabel} className={styles.cards}>
      {visibleItems.map((debtor) => {
        const phone = ledgerById.get(debtor.customerId)?.customer.phone;
        return (
          <li key={debtor.customerId} className={styles.card}>
            <div className={styles.facts}>
              <CellLines isBold title={debtor.name} detail={phone} />
              <DebtBadge debtor={debtor} />
            </div>
            <div className={styles.debt}>
              <strong>{moneyText(debtor.balance)}</strong>
              Sin pagar: {daysText(debtor.days)}
            </div>
            <div className={styles.buttons}>
              <DebtorActions {...props} debtor={debtor} />
            </div>
          </li>
        );
      })}
      {end}
    </ul>
  );
}

const DebtBadge = ({ debtor: { status } }: { debtor: Debtor }) => (
  <StatusBadge variant={status === "ATRASADO" ? "danger" : "success"}>
    {debtStatusLabels[status]}
  </StatusBadge>
);

function DebtorActions(props: ReceivablesViewProps & { debtor: Debtor }) {
  const { credit, onPay, onHistory } = props;
  const { customerId, name } = props.debtor;
  const { store } = useSession();
  const entry = credit.ledgerById.get(customerId);
  const reminder =
    entry &&
    debtReminderLink({
      customer: entry.customer,
      businessName: businessDisplayName(store),
      ledger: entry.ledger,
    });
  return (
    <>
      {onPay && (
        <ActionButton
          label="Abonar"
          icon={HandCoins}
          size="sm"
          variant="secondary"
          aria-label={`Abonar a la cuenta de ${name}`}
          onClick={() => onPay(customerId)}
        />
      )}
      {reminder && (
        <ActionLink
          label="WhatsApp"
          icon={MessageCircle}
          href={reminder}
          aria-label={`WhatsApp a ${name}`}
        />
      )}
      <ActionButton
        label="Historial"
        icon={History}
        size="sm"
        variant="secondary"
        aria-label={`Historial de ${name}`}
        onClick={() => onHistory(customerId)}
      />
    </>
  );
}

function daysText(days: number): string {
  if (days === 0) return "Hoy";
  return days === 1 ? "1 día" : `${days} días`;
}
