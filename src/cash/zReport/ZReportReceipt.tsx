import type { ReactNode } from "react";
import { useSession } from "#app/session";
import { classNames } from "#app/widgets/classNames";
import { displayDateTime } from "#core/calendar";
import { formatSoles, subtractSoles } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import { type DrawerFigures, hasDollars, shiftFiguresOf } from "../shiftFigureRules";
import styles from "./ZReportReceipt.module.css";
import { cashVerdict, discrepancyText } from "./zReportRules";

/** A closed shift on 80 mm of paper. */
export function ZReportReceipt({ shift }: { shift: CashShift }) {
  const { store } = useSession();
  const { PEN, USD, dollarSales } = shiftFiguresOf(shift, undefined);
  const cashier = shift.cashierName || "Cajero";
  const address = [store?.address, store?.city].filter(Boolean).join(", ");
  return (
    <div className={styles.report}>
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
        <Line label="Efectivo:">{money(PEN.cashSales)}</Line>
        {USD.cashSales !== 0 && (
          <Line label={`Dólares (${money(USD.cashSales, "$")}):`}>{money(dollarSales)}</Line>
        )}
        <Line label="Yape (Digital):">{money(shift.yapeSales)}</Line>
        <Line label="Tarjeta (POS):">{money(shift.cardSales)}</Line>
        <Line label="TOTAL VENDIDO:" isTotal>
          {money(shift.totalSales)}
        </Line>
      </Block>

      <DrawerBlock
        title="ARQUEO DE EFECTIVO EN GAVETA"
        drawer={PEN}
        counted={shift.actualCash}
        difference={shift.difference}
      />
      {hasDollars(shift) && (
        <DrawerBlock
          title="ARQUEO DE DOLARES EN GAVETA"
          symbol="$"
          drawer={USD}
          counted={shift.actualCashUSD}
          difference={shift.differenceUSD}
        />
      )}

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
    </div>
  );
}

interface DrawerBlockProps {
  title: string;
  symbol?: string;
  drawer: DrawerFigures;
  counted: number | null | undefined;
  difference: number | null | undefined;
}

/** What the drawer had to hold in one currency, what was counted, and what that means. */
function DrawerBlock({ title, symbol = "S/", drawer, counted, difference }: DrawerBlockProps) {
  const { fund, cashSales, deposits, withdrawals, expected } = drawer;
  const verdict = cashVerdict(difference ?? 0, symbol);
  return (
    <>
      <Block title={title}>
        <Line label="(+) Fondo Inicial:">{money(fund, symbol)}</Line>
        <Line label="(+) Ventas Efectivo:">{money(cashSales, symbol)}</Line>
        {deposits > 0 && <Line label="(+) Entradas de Efectivo:">+ {money(deposits, symbol)}</Line>}
        {withdrawals > 0 && (
          <Line label="(-) Retiros de Caja:">- {money(withdrawals, symbol)}</Line>
        )}
        <Line label="(=) Efectivo Esperado:" isTotal>
          {money(expected, symbol)}
        </Line>
        <Line label="(~) Dinero Contado:" isTotal>
          {money(counted, symbol)}
        </Line>
      </Block>
      <p className={classNames(styles.verdict, styles[verdict.tone])}>{verdict.text}</p>
    </>
  );
}

/** What the wallet app and the card terminal said, where it was declared. */
function DigitalBlock({ shift }: { shift: CashShift }) {
  const { actualYape, actualCard } = shift;
  const hasYape = typeof actualYape === "number";
  const hasCard = typeof actualCard === "number";
  const yapeDiscrepancy = discrepancyText(shift.yapeDifference);
  const cardDiscrepancy = discrepancyText(shift.cardDifference);
  if (!hasYape && !hasCard) return null;
  return (
    <Block title="CONCILIACION DIGITAL">
      {hasYape && <Line label="Yape (App Celular):">{money(actualYape)}</Line>}
      {hasYape && (
        <Line label="Yape (Sistema):">
          {money(subtractSoles(actualYape, shift.yapeDifference ?? 0))}
        </Line>
      )}
      {yapeDiscrepancy && <Line label="Discrepancia Yape:">{yapeDiscrepancy}</Line>}
      {hasCard && <Line label="Tarjeta (Voucher Lote):">{money(actualCard)}</Line>}
      {hasCard && (
        <Line label="Tarjeta (Sistema):">
          {money(subtractSoles(actualCard, shift.cardDifference ?? 0))}
        </Line>
      )}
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

const money = (amount: number | null | undefined, symbol = "S/"): string =>
  `${symbol} ${formatSoles(amount ?? 0)}`;
