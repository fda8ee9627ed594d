import { ShieldCheck } from "lucide-react";
import { classNames } from "#app/widgets/classNames";
import { displayDate, hasDayForm } from "#core/calendar";
import { type Cents, formatMoney } from "#core/db/money/cents";
import type { ReviewEdits, ScannedDocumentType } from "#core/db/records/invoiceScan";
import { ReceptionTextField } from "#purchasing/reception/phone/ReceptionTextField";
import type { ScannedInvoiceCheck } from "../checks/scannedInvoiceRules";
import styles from "./InvoiceHeaderCard.module.css";

interface InvoiceHeaderCardProps {
  scan: ScannedInvoiceCheck;
  header: ReviewEdits["header"];
  /** Of the lines that come in. */
  total: Cents;
  onChange: (changes: Partial<ReviewEdits["header"]>) => void;
}

const documentTypeLabels: Readonly<Record<ScannedDocumentType, string>> = {
  FACTURA: "Factura",
  BOLETA: "Boleta",
  GUIA: "Guía",
  NOTA_VENTA: "Nota de venta",
  OTRO: "Comprobante",
};

/** Whose invoice it is and what it comes to. What must be looked at has a mark. */
export function InvoiceHeaderCard({ scan, header, total, onChange }: InvoiceHeaderCardProps) {
  const { supplier, document, issueDate, totalCents, review, issues } = scan;
  const markOf = (isDoubtful: boolean) => (isDoubtful ? styles.doubtful : undefined);
  return (
    <section aria-label="Datos de la factura" className={styles.card}>
      <div className={markOf(review.supplier)}>
        <ReceptionTextField
          label="Proveedor"
          autoCapitalize="words"
          value={header.supplierName}
          onChange={(supplierName) => onChange({ supplierName })}
        />
        <p className={styles.soft}>RUC {supplier.ruc || "sin leer"}</p>
      </div>
      <div className={markOf(review.document)}>
        <ReceptionTextField
          label={`${documentTypeLabels[document.type]}: serie y número`}
          autoCapitalize="characters"
          enterKeyHint="done"
          value={header.invoiceNumber}
          onChange={(invoiceNumber) => onChange({ invoiceNumber })}
        />
      </div>
      <dl className={styles.facts}>
        <div className={markOf(review.issueDate)}>
          <dt>Fecha</dt>
          <dd>{issueDate && hasDayForm(issueDate) ? displayDate(issueDate) : "Sin fecha"}</dd>
        </div>
        <div className={markOf(review.totals)}>
          <dt>Total impreso</dt>
          <dd>{totalCents === null ? "Sin leer" : formatMoney(totalCents)}</dd>
        </div>
        <div className={styles.total}>
          <dt>Total a recibir</dt>
          <dd>{formatMoney(total)}</dd>
        </div>
      </dl>
      {scan.qr === "MATCH" && (
        <p className={classNames(styles.sign, styles.verified)}>
          <ShieldCheck size={20} />
          Verificado con el QR de SUNAT
        </p>
      )}
      {issues
        .filter(({ field }) => field !== "line")
        .map(({ code, field, message }) => (
          <p key={code + field} className={styles.issue}>
            {message}
          </p>
        ))}
    </section>
  );
}
