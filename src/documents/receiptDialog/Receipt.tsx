import type { ReactNode } from "react";
import { useSession } from "#app/session";
import { classNames } from "#app/widgets/classNames";
import { displayDate, localDateTime } from "#core/calendar";
import type { PaymentMethod, Sale } from "#core/db/records/sale";
import { customerDocLabel } from "#einvoice/customerDocumentRules";
import { numberToWords } from "../amountInWordsRules";
import { issuerHeader, isTaxIdLine, ticketFooter } from "../receipt/issuerHeaderRules";
import {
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
import { TicketLogo } from "./TicketLogo";

interface ReceiptProps {
  sale: Sale;
}

/** A sale's receipt, as wide as the paper around it. */
export function Receipt({ sale }: ReceiptProps) {
  const { store } = useSession();
  const warranty = warrantyNotice(sale);
  return (
    <>
      <BusinessHeader />
      <DocumentHeader sale={sale} />
      <Facts sale={sale} />
      <div className={styles.section}>
        <ReceiptItems items={sale.items ?? []} />
      </div>
      <Totals sale={sale} />
      {sale.paymentMethod === "CREDIT" && (
        <p className={classNames(styles.section, styles.headline)}>VENTA AL CRÉDITO</p>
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

function BusinessHeader() {
  const { store } = useSession();
  const { title, subtitles, details } = issuerHeader(store);
  return (
    <header className={styles.centered}>
      {store?.logoUrl && <TicketLogo src={store.logoUrl} />}
      <h3 className={styles.headline}>{title}</h3>
      {subtitles.map((subtitle) => (
        <p key={subtitle}>{subtitle}</p>
      ))}
      {details.map((detail, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two lines may say the same, and none ever moves
        <p key={place} className={isTaxIdLine(detail) ? styles.headline : styles.small}>
          {detail}
        </p>
      ))}
      {store?.ticketSlogan && <p className={styles.slogan}>"{store.ticketSlogan}"</p>}
    </header>
  );
}

function DocumentHeader({ sale }: ReceiptProps) {
  const order = serviceOrderHeader(sale);
  return (
    <div className={classNames(styles.section, styles.centered)}>
      <h4>{documentTitle(sale.documentType)}</h4>
      <p className={styles.strong}>{receiptNumber(sale)}</p>
      {sale.orderNumber && <p className={styles.strong}>ORDEN {sale.orderNumber}</p>}
      {order && <p className={styles.strong}>{order}</p>}
    </div>
  );
}

const paymentLabels: Partial<Record<PaymentMethod, string>> = {
  CASH: "Efectivo",
  YAPE: "Yape/Plin",
  CARD: "Tarjeta POS",
};

function Facts({ sale }: ReceiptProps) {
  const { payments = [], customerDocumentNumber, customerBusinessName } = sale;
  const isMixed = payments.length > 1;
  const { date, time } = localDateTime(sale.createdAt);
  return (
    <dl className={styles.section}>
      <Line label="Fecha de Emisión:">
        {displayDate(date)}, {time}
      </Line>
      <Line label="Moneda:">SOLES (PEN)</Line>
      <Line label="Forma de Pago:" isStrong={isMixed}>
        {isMixed ? `MIXTO (${payments.length})` : paymentName(sale)}
      </Line>
      {isMixed &&
        payments.map((payment) => (
          <Line key={payment.id} label={`· ${paymentLabels[payment.method] ?? payment.method}:`}>
            {paymentAmountText(sale, payment)}
          </Line>
        ))}
      <Line label="Cajero:">{sale.cashierName || "Cajero"}</Line>
      {(customerDocumentNumber || isForAnybody(sale)) && <div className={styles.dotted} />}
      {customerDocumentNumber && (
        <Line label={customerDocLabel(sale)} isStrong>
          {customerDocumentNumber}
        </Line>
      )}
      {customerBusinessName && (
        <Line label="Adquiriente:" isStrong>
          <span className={styles.customer}>{customerBusinessName}</span>
        </Line>
      )}
      {isForAnybody(sale) && <Line label="Adquiriente:">CLIENTES VARIOS</Line>}
    </dl>
  );
}

function Totals({ sale }: ReceiptProps) {
  const { base, igv, discounts, total } = receiptTotals(sale);
  return (
    <div className={styles.section}>
      <dl>
        <Line label="OP. GRAVADA:">{solesText(base)}</Line>
        <Line label="OP. INAFECTA:">{solesText(0)}</Line>
        <Line label="OP. EXONERADA:">{solesText(0)}</Line>
        <Line label={`${igvLabel(sale)}:`}>{solesText(igv)}</Line>
        {discounts > 0 && <Line label="DESCUENTOS:">{solesText(discounts)}</Line>}
        <div className={styles.total}>
          <dt>IMPORTE TOTAL:</dt>
          <dd>{solesText(total)}</dd>
        </div>
      </dl>
      <p className={styles.words}>{numberToWords(total)}</p>
    </div>
  );
}

interface LineProps {
  label: string;
  isStrong?: boolean;
  children: ReactNode;
}

const Line = ({ label, isStrong, children }: LineProps) => (
  <div className={styles.line}>
    <dt>{label}</dt>
    <dd className={classNames(isStrong && styles.strong)}>{children}</dd>
  </div>
);
