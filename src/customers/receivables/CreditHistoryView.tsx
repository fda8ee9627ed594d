import { Ban, History, Undo2 } from "lucide-react";
import { useMemo, useState } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { classNames } from "#app/widgets/classNames";
import { EmptyState } from "#app/widgets/EmptyState";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { Notice } from "#app/widgets/Notice";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { LongSelectField } from "#app/widgets/SelectField";
import { displayDateTime } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import type { CustomerPayment } from "#core/db/records/customer";
import type { CustomerId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import type { CustomerLedger } from "../ledger/ledgerRules";
import { RefundDialog } from "../moneyBack/RefundDialog";
import { VoidPaymentDialog } from "../moneyBack/VoidPaymentDialog";
import styles from "./CreditHistoryView.module.css";
import { type CreditMovement, creditMovementsOf } from "./creditHistoryRules";
import type { CreditData } from "./useCreditData";

interface CreditHistoryViewProps {
  credit: CreditData;
  sales: readonly Sale[];
  payments: readonly CustomerPayment[];
  customerId: CustomerId | null;
  onChoose: (id: CustomerId) => void;
  currentShift: CashShift | null;
  /** Whether one can be opened here. */
  mayActAsTill: boolean;
}

/** What one customer took on credit and paid. */
export function CreditHistoryView(props: CreditHistoryViewProps) {
  const { credit, payments, customerId, onChoose } = props;
  const entry = customerId ? credit.ledgerById.get(customerId) : undefined;
  const options = useMemo(() => {
    const paying = new Set(payments.map((payment) => payment.customerId)); // also who got everything back
    return credit.ledgers
      .filter(({ customer, ledger }) => ledger.creditTotal > 0 || paying.has(customer.id))
      .map(({ customer }) => ({ value: customer.id, label: credit.names.get(customer.id) ?? "" }));
  }, [credit, payments]);
  return (
    <section className={styles.section}>
      <header ref={bringIntoView} className={styles.header}>
        <h2>Historial del cliente</h2>
        <LongSelectField
          label="Cliente del historial"
          isLabelHidden
          placeholder="Elige un cliente"
          options={options}
          value={customerId ?? ""}
          onChange={onChoose}
        />
      </header>
      {entry ? (
        <CustomerHistory {...props} entry={entry} />
      ) : (
        <EmptyState
          icon={History}
          title="Elige un cliente"
          description="Verás sus fiados y abonos con fecha y monto."
        />
      )}
    </section>
  );
}

function CustomerHistory(props: CreditHistoryViewProps & { entry: CustomerLedger }) {
  const { sales, payments, entry, currentShift } = props;
  const { customer, ledger } = entry;
  const { isReadOnly } = useSession();
  const [isRefunding, setIsRefunding] = useState(false);
  const [voiding, setVoiding] = useState<CustomerPayment | null>(null);
  const movements = useMemo(
    () => creditMovementsOf(customer, sales, payments),
    [customer, sales, payments],
  );
  return (
    <>
      <KpiBand>
        <KpiCard label="Fiado en total" value={moneyText(ledger.creditTotal)} />
        <KpiCard label="Abonado" value={moneyText(ledger.paidTotal)} />
        <KpiCard label="Debe hoy" value={moneyText(ledger.balance)} variant="danger" />
      </KpiBand>
      {ledger.favorBalance > 0 && (
        <Notice
          action={
            !isReadOnly && (
              <ActionButton
                label="Devolver dinero"
                icon={Undo2}
                variant="secondary"
                size="sm"
                onClick={() => setIsRefunding(true)}
              />
            )
          }
        >
          Tiene {moneyText(ledger.favorBalance)} a su favor.
        </Notice>
      )}
      <RecordList
        label="Fiados y abonos"
        items={movements}
        keyOf={({ id }) => id}
        listKey={customer.id}
        isFaded={({ isCancelled }) => isCancelled}
        columns={isReadOnly ? columns : [...columns, voidColumn(setVoiding)]}
        phoneRow={(movement) => ({
          title: <MovementLabel movement={movement} />,
          subtitle: displayDateTime(movement.time),
          more: factsOf(movement),
          trailing: (
            <span className={styles.end}>
              <MovementAmount movement={movement} />
              {!isReadOnly && <VoidButton movement={movement} onVoid={setVoiding} />}
            </span>
          ),
        })}
        empty={<EmptyState icon={History} title="Solo tiene saldo anterior al módulo de fiados." />}
      />
      {isRefunding && (
        <RefundDialog
          entry={entry}
          currentShift={currentShift}
          mayActAsTill={props.mayActAsTill}
          onClose={() => setIsRefunding(false)}
        />
      )}
      {voiding && (
        <VoidPaymentDialog
          payment={voiding}
          currentShift={currentShift}
          onClose={() => setVoiding(null)}
        />
      )}
    </>
  );
}

const columns: readonly Column<CreditMovement>[] = [
  {
    title: "Movimiento",
    cell: (movement) => (
      <CellLines isBold title={<MovementLabel movement={movement} />} detail={timeText(movement)} />
    ),
  },
  {
    title: "Monto",
    isNumeric: true,
    cell: (movement) => <MovementAmount movement={movement} />,
  },
];

type OnVoid = (payment: CustomerPayment) => void;

const voidColumn = (onVoid: OnVoid): Column<CreditMovement> => ({
  title: "Acciones",
  isTitleHidden: true,
  isNumeric: true,
  cell: (movement) => <VoidButton movement={movement} onVoid={onVoid} />,
});

const VoidButton = ({
  movement: { payment, label },
  onVoid,
}: {
  movement: CreditMovement;
  onVoid: OnVoid;
}) =>
  payment && (
    <ActionButton
      label="Anular"
      aria-label={`Anular ${label}`}
      icon={Ban}
      variant="secondary"
      size="sm"
      onClick={() => onVoid(payment)}
    />
  );

const MovementLabel = ({ movement }: { movement: CreditMovement }) =>
  movement.isCancelled ? <s>{movement.label}</s> : movement.label;

const MovementAmount = ({ movement: { isPayment, amount } }: { movement: CreditMovement }) => (
  <span className={classNames(styles.amount, isPayment && styles.paid)}>
    {isPayment ? "-" : "+"} {moneyText(amount)}
  </span>
);

/** Whoever pressed "Historial" beside a debt may stand further down. */
const bringIntoView = (header: HTMLElement | null) => header?.scrollIntoView({ block: "nearest" });

const timeText = (movement: CreditMovement): string =>
  `${displayDateTime(movement.time)} · ${factsOf(movement)}`;

const factsOf = ({ cashierName, isCancelled, explanation }: CreditMovement): string =>
  [`por ${cashierName}`, isCancelled && "anulado", explanation].filter(Boolean).join(" · ");
