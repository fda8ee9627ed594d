import { useSession } from "#app/session";
import { classNames } from "#app/widgets/classNames";
import { displayDate, limaDateTime } from "#core/calendar";
import type { Soles } from "#core/db/money/cents";
import type { PaymentMethod, Sale } from "#core/db/records/sale";
import { customerDocLabel } from "#einvoice/customerDocumentRules";
import { numberToWords } from "../amountInWordsRules";
import { ticketFooter } from "../receipt/issuerHeaderRules";
import {
  changeText,
  documentTitle,
  igvLabel,
  isForAnybody,
  paymentAmountText,
  paymentName,
  receiptNumber,
  receiptTotals,
  solesText,
} from "../receipt/receiptFactsRules";
import { serviceOrderHeader, warrantyNotice } from "../receipt/serviceOrderTextRules";
import styles from "./Receipt.module.css";
import { ReceiptFiscalSection } from "./ReceiptFiscalSection";
import { ReceiptItems } from "./ReceiptItems";
import { TicketHeader } from "./TicketHeader";
import { TicketLine } from "./TicketLine";

interface SaleProps {
  sale: Sale;
}

interface ReceiptProps extends SaleProps {
  /** What the customer owes by now, where it is known. */
  creditBalance?: Soles | null | undefined;
}

/** A sale's receipt, as wide as the paper around it. */
export function Receipt({ sale, creditBalance }: ReceiptProps) {
  const { store } = useSession();
  const warranty = warrantyNotice(sale);
  return (
    <>
      <TicketHeader issuer={store} />
      {store?.ticketSlogan && (
        <p className={classNames(styles.centered, styles.slogan)}>"{store.ticketSlogan}"</p>
      )}
      <DocumentHeader sale={sale} />
      <Facts sale={sale} />
      <div className={styles.section}>
        <ReceiptItems items={sale.items ?? []} />
      </div>
      <Totals sale={sale} />
      {sale.paymentMethod === "CREDIT" && (
        <div className={classNames(styles.section, styles.centered)}>
          <p className={styles.headline}>VENTA AL CRÉDITO</p>
          {typeof creditBalance === "number" && <p>Saldo pendiente: {solesText(creditBalance)}</p>}
        </div>
      )}
      {warranty && <p className={styles.section}>{warranty}</p>}
      <ReceiptFiscalSection sale={sale} />
      <footer className={classNames(styles.section, styles.centered)}>
        <p className={styles.headline}>{ticketFooter(store)}</p>
        <p className={styles.small}>Emitido con Zelto</p>
      </footer>
    </>
  );
}

function DocumentHeader({ sale }: SaleProps) {
  const order = serviceOrderHeader(sale);
  return (
    <div className={classNames(styles.section, styles.centered)}>
      <h4>{documentTitle(sale.documentType)}</h4>
      <p className={styles.strong}>{receiptNumber(sale)}</p>
      {sale.status === "CANCELLED" && <p className={styles.headline}>ANULADA</p>}
      {sale.orderNumber && <p className={styles.strong}>ORDEN {sale.orderNumber}</p>}
      {order && <p className={styles.strong}>{order}</p>}
    </div>
  );
}

const paymentLabels: Partial<Record<PaymentMethod, string>> = {
  CASH: "Efectivo",
  YAPE: "Yape/Plin",
  CARD: "Tarjeta POS",
  TRANSFER: "Transferencia",
} satisfies Record<Exclude<PaymentMethod, "CREDIT">, string>;

function Facts({ sale }: SaleProps) {
  const { payments = [], customerDocumentNumber, customerBusinessName } = sale;
  const isMixed = payments.length > 1;
  const change = changeText(sale);
  const { date, time } = limaDateTime(sale.createdAt);
  return (
    <dl className={styles.section}>
      <TicketLine label="Fecha de Emisión:">
        {displayDate(date)}, {time}
      </TicketLine>
      <TicketLine label="Moneda:">SOLES (PEN)</TicketLine>
      <TicketLine label="Forma de Pago:" isStrong={isMixed}>
        {isMixed ? `MIXTO (${payments.length})` : paymentName(sale)}
      </TicketLine>
      {isMixed &&
        payments.map((payment) => (
          <TicketLine
            key={payment.id}
            label={`· ${paymentLabels[payment.method] ?? payment.method}:`}
          >
            {paymentAmountText(sale, payment)}
          </TicketLine>
        ))}
      {change && <TicketLine label="Vuelto:">{change}</TicketLine>}
      <TicketLine label="Cajero:">{sale.cashierName || "Cajero"}</TicketLine>
      {(customerDocumentNumber || isForAnybody(sale)) && <div className={styles.dotted} />}
      {customerDocumentNumber && (
        <TicketLine label={customerDocLabel(sale)} isStrong>
          {customerDocumentNumber}
        </TicketLine>
      )}
      {customerBusinessName && (
        <TicketLine label="Adquiriente:" isStrong>
          <span className={styles.customer}>{customerBusinessName}</span>
        </TicketLine>
      )}
      {isForAnybody(sale) && <TicketLine label="Adquiriente:">CLIENTES VARIOS</TicketLine>}
    </dl>
  );
}

function Totals({ sale }: SaleProps) {
  const { base, igv, discounts, total } = receiptTotals(sale);
  return (
    <div className={styles.section}>
      <dl>
        <TicketLine label="OP. GRAVADA:">{solesText(base)}</TicketLine>
        <TicketLine label="OP. INAFECTA:">{solesText(0)}</TicketLine>
        <TicketLine label="OP. EXONERADA:">{solesText(0)}</TicketLine>
        <TicketLine label={`${igvLabel(sale)}:`}>{solesText(igv)}</TicketLine>
        {discounts > 0 && <TicketLine label="DESCUENTOS:">{solesText(discounts)}</TicketLine>}
        <div className={styles.total}>
          <dt>IMPORTE TOTAL:</dt>
          <dd>{solesText(total)}</dd>
        </div>
      </dl>
      <p className={styles.words}>{numberToWords(total)}</p>
    </div>
  );
}
