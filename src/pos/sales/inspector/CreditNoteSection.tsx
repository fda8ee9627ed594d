import { FileCheck, FileDown, Printer } from "lucide-react";
import { useState } from "react";
import { saveOrShareFile } from "#app/host/saveOrShareFile";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { FieldHeading } from "#app/widgets/Field";
import { Notice } from "#app/widgets/Notice";
import { useAction } from "#app/widgets/useAction";
import type { Sale, SaleCancellation } from "#core/db/records/sale";
import { buildCreditNoteBlocks } from "#documents/tickets/creditNoteTicket";
import { PreBillModal } from "#documents/tickets/PreBillModal";
import { type DocumentFile, loadCreditNoteFile } from "#einvoice/documentFiles";
import { isRefused } from "#einvoice/sending/serviceAnswerRules";
import { creditNoteText } from "../sunatStatus/sunatStatusRules";
import styles from "./EDocumentInspector.module.css";
import { creditNoteFileName, isJudged } from "./electronicDocumentRules";

interface CreditNoteSectionProps {
  sale: Sale;
  /** It has a credit note. */
  cancellation: SaleCancellation;
}

/** What takes a voided sale's document back, for the customer and for the accountant. */
export function CreditNoteSection({ sale, cancellation }: CreditNoteSectionProps) {
  const { store } = useSession();
  const { creditNoteStatus, creditNoteCdrDescription: reason } = cancellation;
  const [isPrinting, setIsPrinting] = useState(false);
  const download = useAction(async (file: DocumentFile) => {
    await saveOrShareFile({
      filename: (file === "cdr" ? "R-" : "") + creditNoteFileName(cancellation, store?.taxId),
      content: await loadCreditNoteFile(sale, file),
      mimeType: "application/xml",
    });
  });
  return (
    <section className={styles.note}>
      <FieldHeading title="Nota de crédito" />
      <p className={styles.name}>{creditNoteText(cancellation)}</p>
      {isRefused(creditNoteStatus) ? (
        <Notice variant="danger">
          {reason || "SUNAT la rechazó."}
          <br />
          Lo que debía anular sigue vigente: reenvíala, y sale con otro número.
        </Notice>
      ) : (
        reason && <p className={styles.detail}>{reason}</p>
      )}
      {download.error && <Notice variant="danger">{download.error}</Notice>}
      <div className={styles.buttons}>
        <ActionButton
          label="Imprimir nota"
          icon={Printer}
          variant="secondary"
          size="sm"
          onClick={() => setIsPrinting(true)}
        />
        {(["xml", "cdr"] as const).map((file) => (
          <ActionButton
            key={file}
            label={`${file.toUpperCase()} de la nota`}
            icon={file === "xml" ? FileDown : FileCheck}
            variant="secondary"
            size="sm"
            disabled={!isJudged(creditNoteStatus) || download.isRunning}
            onClick={() => download.run(file)}
          />
        ))}
      </div>
      <PreBillModal
        blocks={isPrinting ? buildCreditNoteBlocks(sale, cancellation, store) : null}
        title="Nota de crédito"
        closeLabel="Cerrar la nota de crédito"
        printLabel="Imprimir nota de crédito"
        onClose={() => setIsPrinting(false)}
      />
    </section>
  );
}
