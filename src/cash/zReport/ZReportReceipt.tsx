import type { ReactNode } from "react";
import { useSession } from "#app/session";
import { classNames } from "#app/widgets/classNames";
import { displayDateTime } from "#core/calendar";
import { formatSoles } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import { expectedCashOf } from "../shiftTotalsRules";
import styles from "./ZReportReceipt.module.css";
import { cashVerdict, discrepancyText } from "./zReportRules";

/** A closed shift on 80 mm of paper. */
export function ZReportReceipt({ shift }: { shift: CashShift }) {
  const { store } = useSession();
  const { initialCash, cashSales, cashDeposits, cashWithdrawals } = shift;
  const verdict = cashVerdict(shift.difference ?? 0);
  const cashier = shift.cashierName || "Cajero";
  const address = [store?.address, store?.city].filter(Boolean).join(", ");
  return (
    <article className={styles.paper}>
      <header className={styles.header}>
        <h3>{store?.tradeName || store?.businessName || "ZELTO"}</h3>
        {store?.taxId && <p>RUC: {store.taxId}</p>}
        {address && <p>{address}</p>}
        <p className={styles.title}>REPORTE DE CIERRE Y ARQUEO</p>
        <p>CORTE Z DE CAJA DIARIA</p>
      </header>

      <Block>
        <Line label="Cajero:">{cashier}</Line>
        <Line label="Apertura:">{displayDateTime(shift.openedAt) || "-"}</Line>
        <Line label="Cierre:">{displayDateTime(shift.closedAt) || "-"}</Line>
        <Line label="Tickets Emitidos:">{shift.salesCount ?? 0}</Line>
      </Block>

      <Block title="VENTAS POR METODO DE PAGO">
        <Line label="Efectivo:">{soles(cashSales)}</Line>
        <Line label="Yape (Digital):">{soles(shift.yapeSales)}</Line>
        <Line label="Tarjeta (POS):">{soles(shift.cardSales)}</Line>
        <Line label="TOTAL VENDIDO:" isTotal>
          {soles(shift.totalSales)}
        </Line>
      </Block>

      <Block title="ARQUEO DE EFECTIVO EN GAVETA">
        <Line label="(+) Fondo Inicial:">{soles(initialCash)}</Line>
        <Line label="(+) Ventas Efectivo:">{soles(cashSales)}</Line>
        {cashDeposits > 0 && <Line label="(+) Entradas de Efectivo:">+ {soles(cashDeposits)}</Line>}
        {cashWithdrawals > 0 && (
          <Line label="(-) Retiros de Caja:">- {soles(cashWithdrawals)}</Line>
        )}
        <Line label="(=) Efectivo Esperado:" isTotal>
          {soles(expectedCashOf(shift))}
        </Line>
        <Line label="(~) Dinero Contado:" isTotal>
          {soles(shift.actualCash)}
        </Line>
      </Block>
      <p className={classNames(styles.verdict, styles[verdict.tone])}>{verdict.text}</p>

      <DigitalBlock shift={shift} />

      {shift.notes && (
        <div className={styles.block}>
          <h4>OBSERVACIONES:</h4>
          <p className={styles.notes}>{shift.notes}</p>
        </div>
      )}

      <footer className={styles.signatures}>
        <p>
          Firma del Cajero
          <br />
          {cashier}
        </p>
        <p>
          Firma del Administrador
          <br />V B Caja Central
        </p>
      </footer>
    </article>
  );
}

/** What the wallet app and the card terminal said, where it was declared. */
function DigitalBlock({ shift }: { shift: CashShift }) {
  const { actualYape, actualCard, yapeSales, cardSales } = shift;
  const hasYape = typeof actualYape === "number";
  const hasCard = typeof actualCard === "number";
  const yapeDiscrepancy = discrepancyText(shift.yapeDifference);
  const cardDiscrepancy = discrepancyText(shift.cardDifference);
  if (!hasYape && !hasCard) return null;
  return (
    <Block title="CONCILIACION DIGITAL">
      {hasYape && <Line label="Yape (App Celular):">{soles(actualYape)}</Line>}
      {hasYape && <Line label="Yape (Sistema):">{soles(yapeSales)}</Line>}
      {yapeDiscrepancy && <Line label="Discrepancia Yape:">{yapeDiscrepancy}</Line>}
      {hasCard && <Line label="Tarjeta (Voucher Lote):">{soles(actualCard)}</Line>}
      {hasCard && <Line label="Tarjeta (Sistema):">{soles(cardSales)}</Line>}
      {cardDiscrepancy && <Line label="Discrepancia Tarjeta:">{cardDiscrepancy}</Line>}
    </Block>
  );
}

function Block({ title, children }: { title?: string; children: ReactNode }) {
  return (
    <div className={styles.block}>
      {title && <h4>{title}</h4>}
      <dl>{children}</dl>
    </div>
  );
}

function Line(props: { label: string; isTotal?: boolean; children: ReactNode }) {
  return (
    <div className={classNames(styles.line, props.isTotal && styles.total)}>
      <dt>{props.label}</dt>
      <dd>{props.children}</dd>
    </div>
  );
}

const soles = (amount: number | null | undefined): string => `S/ ${formatSoles(amount ?? 0)}`;
