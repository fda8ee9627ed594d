/*
 * Shows the head of a scanned invoice: supplier and number as fields to correct, the day and the
 * totals as plain facts, and notes below them. It draws on two sources. The scan gives what was
 * printed, checked and doubted, while reviewing gives the corrected texts, their setters and the
 * total to receive. The two totals can therefore differ.
 */
import { ShieldCheck, TriangleAlert } from "lucide-react";
import { classNames } from "#app/widgets/classNames";
import { displayDate } from "#core/calendar";
import { formatMoney } from "#core/db/money/cents";
import { moneyText } from "#core/db/money/soles";
import type { ScannedDocumentType } from "#core/db/records/invoiceScan";
import { addedIgvText } from "#purchasing/purchaseTaxRules";
import { ReceptionTextField } from "#purchasing/reception/phone/ReceptionTextField";
import type { ScannedInvoiceCheck } from "../checks/scannedInvoiceRules";
import styles from "./InvoiceHeaderCard.module.css";
import type { InvoiceReviewing } from "./useInvoiceReview";

interface InvoiceHeaderCardProps {
  scan: ScannedInvoiceCheck;
  reviewing: InvoiceReviewing;
}

/**
 * The Record type asks for a label for each document type, so a new type won't compile without
 * one. OTRO, which also stands for types the parser did not know, gets the general word.
 */
const documentTypeLabels: Record<ScannedDocumentType, string> = {
  FACTURA: "Factura",
  BOLETA: "Boleta",
  GUIA: "Guía",
  NOTA_VENTA: "Nota de venta",
  NOTA_CREDITO: "Nota de crédito",
  OTRO: "Comprobante",
};

/** Whose invoice it is, and what it says in all. */
export function InvoiceHeaderCard({ scan, reviewing }: InvoiceHeaderCardProps) {
  // Here review is a set of flags, one for each part in doubt, and document hides the browser's
  // global of that name. Only a totalCents of null reads "Sin leer"; a total of 0 is shown as
  // money.
  const { supplier, document, issueDate, totalCents, review } = scan;
  const { header, total, setSupplierName, setInvoiceNumber } = reviewing;
  // The mark follows the flags of the scan, not what has been typed into the field.
  const flag = (isDoubtful: boolean) => (isDoubtful ? styles.doubtful : undefined);
  // Issues whose field is "line" are left out of the notes, because they belong to single lines.
  // The others are keyed by code and field together, so that pair has to be unique within the
  // list.
  return (
    <section aria-label="Datos de la factura" className={styles.card}>
      <div className={flag(review.supplier)}>
        <ReceptionTextField
          label="Proveedor"
          autoCapitalize="words"
          value={header.supplierName}
          onChange={setSupplierName}
          hint={`RUC ${supplier.ruc || "sin leer"}`}
        />
      </div>
      <div className={flag(review.document)}>
        <ReceptionTextField
          label={`${documentTypeLabels[document.type]}: serie y número`}
          autoCapitalize="characters"
          enterKeyHint="done"
          value={header.invoiceNumber}
          onChange={setInvoiceNumber}
        />
      </div>
      <dl className={styles.facts}>
        <div className={flag(review.issueDate)}>
          <dt>Fecha</dt>
          <dd>{issueDate ? displayDate(issueDate) : "Sin fecha"}</dd>
        </div>
        <div className={flag(review.totals)}>
          <dt>Total impreso</dt>
          <dd>{totalCents === null ? "Sin leer" : formatMoney(totalCents)}</dd>
        </div>
        <div className={styles.total}>
          <dt>Total a recibir</dt>
          <dd>{moneyText(total)}</dd>
        </div>
      </dl>
      {reviewing.pricesWithoutIgv && <p>{addedIgvText}</p>}
      {scan.qr === "MATCH" && (
        <p className={classNames(styles.note, styles.verified)}>
          <ShieldCheck size={16} />
          Verificado con el QR de SUNAT
        </p>
      )}
      {scan.issues
        .filter(({ field }) => field !== "line")
        .map(({ code, field, message }) => (
          <p key={`${code} ${field}`} className={styles.note}>
            <TriangleAlert size={16} />
            {message}
          </p>
        ))}
    </section>
  );
}
