import { FileCheck, FileCode2, FileDown, RefreshCw } from "lucide-react";
import { type ReactNode, useEffect, useId } from "react";
import { saveOrShareFile } from "#app/host/saveOrShareFile";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { FieldHeading } from "#app/widgets/Field";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { showToast } from "#app/widgets/toasts";
import { useAction } from "#app/widgets/useAction";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { displayDateTime } from "#core/calendar";
import { trimDecimalZeros } from "#core/db/money/exactDecimal";
import { saleIgvRate } from "#core/db/money/igv";
import { moneyText } from "#core/db/money/soles";
import type { Sale } from "#core/db/records/sale";
import { issuesDemonstrations } from "#einvoice/billingModeRules";
import { type DocumentFile, loadDocumentFile } from "#einvoice/documentFiles";
import { isRefused } from "#einvoice/sending/serviceAnswerRules";
import { saleNumber } from "../saleTextRules";
import {
  isWaitingStatus,
  type StatusLabel,
  sunatStatusLabel,
} from "../sunatStatus/sunatStatusRules";
import { CreditNoteSection } from "./CreditNoteSection";
import styles from "./EDocumentInspector.module.css";
import {
  documentFileName,
  hasDocumentFile,
  isDemonstration,
  lacksDemonstration,
} from "./electronicDocumentRules";

interface EDocumentInspectorProps {
  /** As it is stored now: what this dialog changes shows in it. */
  sale: Sale;
  onClose: () => void;
  /** Missing where sales can't be cancelled. */
  onCancel: ((sale: Sale) => void) | undefined;
}

/** The electronic document of a sale, and what became of it. */
export function EDocumentInspector({ sale, onClose, onCancel }: EDocumentInspectorProps) {
  const { store, isReadOnly } = useSession();
  const isDemo = isDemonstration(sale);
  const status = sunatStatusLabel(sale, Date.now());
  const problem = useLiveQuery(
    () => serviceRegistry.waitingDocuments.readProblem(sale.id),
    [sale.id],
  );
  const lacksDocument = !isReadOnly && lacksDemonstration(sale, store);

  const isCancelled = sale.status === "CANCELLED";
  const cancellation = useLiveQuery(
    async () =>
      isCancelled ? serviceRegistry.saleCorrections.findCancellation(sale.id) : undefined,
    [sale.id, isCancelled],
  );
  const isNoteRefused = isRefused(cancellation?.creditNoteStatus);
  // What was judged isn't sent again: it would be refused like the first time. A credit note gets another number.
  const isWaiting = [sale.sunatStatus, cancellation?.creditNoteStatus].some(isWaitingStatus);
  const canResend =
    sale.isSimulation === false ? isWaiting || isNoteRefused : issuesDemonstrations(store);

  const issue = useAction(() => serviceRegistry.documents.issueDemonstration(sale));
  // biome-ignore lint/correctness/useExhaustiveDependencies: made once, when the dialog opens on a sale without it.
  useEffect(() => {
    if (lacksDocument) void issue.run();
  }, [sale.id]);

  const resend = useAction(async () => {
    if (sale.isSimulation === false) {
      const { waitingDocuments } = serviceRegistry;
      await (isNoteRefused
        ? waitingDocuments.renewCreditNote(sale)
        : waitingDocuments.resend(sale));
      showToast("Se pidio a la cola que reintente el envio");
      return;
    }
    await serviceRegistry.documents.issueDemonstration(sale);
    showToast("Comprobante de prueba generado de nuevo");
  });

  const download = useAction(async (file: DocumentFile) => {
    await saveOrShareFile({
      filename: (file === "cdr" ? "R-" : "") + documentFileName(sale, store?.taxId),
      content: await loadDocumentFile(sale, file),
      mimeType: "application/xml",
    });
  });
  const error = resend.error ?? issue.error ?? download.error;

  return (
    <ModalShell
      id={useId()}
      title="Comprobante Electrónico UBL 2.1 (SUNAT / OSE)"
      icon={FileCode2}
      wide
      onClose={onClose}
      footer={
        <>
          {error && <Notice variant="danger">{error}</Notice>}
          <ActionButton label="Cerrar" variant="secondary" onClick={onClose} />
          <ActionButton
            label="Descargar XML"
            icon={FileDown}
            variant="secondary"
            title="Descargar archivo XML estándar UBL 2.1"
            disabled={!hasDocumentFile(sale, "xml") || download.isRunning}
            onClick={() => download.run("xml")}
          />
          <ActionButton
            label="Descargar CDR"
            icon={FileCheck}
            variant="secondary"
            title="Descargar Constancia de Recepción (CDR) oficial"
            disabled={!hasDocumentFile(sale, "cdr") || download.isRunning}
            onClick={() => download.run("cdr")}
          />
          <ActionButton
            label={resend.isRunning ? "Sincronizando..." : "Reenviar a SUNAT"}
            icon={RefreshCw}
            title="Reenviar a SUNAT en caso de contingencia o reconexión"
            disabled={isReadOnly || resend.isRunning || !canResend}
            onClick={() => resend.run()}
          />
        </>
      }
    >
      <div className={styles.content}>
        <p>
          {sale.documentType} · {saleNumber(sale)}
        </p>
        {isDemo ? <DemoBanner /> : <StatusBanner {...{ sale, status, problem }} />}
        {isRefused(sale.sunatStatus) && !isCancelled && (
          <Notice
            action={
              onCancel && (
                <ActionButton
                  label="Anular la venta"
                  variant="secondary"
                  size="sm"
                  onClick={() => {
                    onClose();
                    onCancel(sale);
                  }}
                />
              )
            }
          >
            Anula la venta y cóbrala de nuevo en una caja: así sale con otro número.
          </Notice>
        )}
        {cancellation?.creditNoteSeries && (
          <CreditNoteSection sale={sale} cancellation={cancellation} />
        )}
        <dl className={styles.facts}>
          <Fact name="Emisor Tributario" detail={`RUC: ${store?.taxId || "sin registrar"}`}>
            {store?.businessName || "Sin razón social"}
          </Fact>
          <Fact
            name="Cliente / Adquirente"
            detail={`Doc: ${sale.customerDocumentNumber || "00000000"}`}
          >
            {sale.customerBusinessName || "Clientes Varios"}
          </Fact>
          <Fact name="Fecha y Hora de Emisión">{displayDateTime(sale.createdAt)}</Fact>
          <Fact name="Fecha Recepción CDR">
            {sale.sunatSentAt ? displayDateTime(sale.sunatSentAt) : "Inmediato"}
          </Fact>
        </dl>
        <Amounts sale={sale} />
        <Text title="Digest SHA-256 (Firma Digital UBL 2.1)">
          {sale.sunatHash || "No disponible"}
        </Text>
        <Text title="Cadena Oficial Código QR (RS 185-2015/SUNAT)">
          {sale.sunatQrData || "No disponible"}
        </Text>
        <Text title="Detalle del Mensaje CDR SUNAT">{cdrText(sale, status)}</Text>
      </div>
    </ModalShell>
  );
}

/** Only what was accepted says so. */
function cdrText(sale: Sale, status: StatusLabel | null): string {
  if (sale.sunatCdrDescription) return sale.sunatCdrDescription;
  return sale.sunatStatus === "ACEPTADO"
    ? `La ${sale.documentType} ha sido aceptada por SUNAT.`
    : (status?.detail ?? "Sin comprobante electrónico");
}

const DemoBanner = () => (
  <Notice variant="warning" action={<StatusBadge variant="warning">Simulación UBL</StatusBadge>}>
    <strong>MODO DEMO / EMULACION FISCAL LOCAL</strong>
    <br />
    Comprobante generado en entorno de pruebas sin validez fiscal ante SUNAT
  </Notice>
);

const tones = { ok: "success", warn: "warning", danger: "danger", neutral: "info" } as const;

interface StatusBannerProps {
  sale: Sale;
  status: StatusLabel | null;
  /** Why it is still here. */
  problem: string | null | undefined;
}

function StatusBanner({ sale, status, problem }: StatusBannerProps) {
  const { sunatCdrResponseCode: code } = sale;
  const tone = status?.tone ?? "neutral";
  return (
    <Notice
      variant={tones[problem && tone === "neutral" ? "warn" : tone]}
      action={<StatusBadge dot={false}>UBL 2.1 Oficial</StatusBadge>}
    >
      <strong>{status ? status.label.toUpperCase() : "Sin comprobante electrónico"}</strong>
      <br />
      {code && `Código CDR ${code}: `}
      {status?.detail}
      {problem && (
        <>
          <br />
          {problem}
        </>
      )}
    </Notice>
  );
}

const Fact = (props: { name: string; detail?: string; children: ReactNode }) => (
  <div>
    <dt>{props.name}</dt>
    <dd className={styles.name}>{props.children}</dd>
    {props.detail && <dd className={styles.detail}>{props.detail}</dd>}
  </div>
);

const Amounts = ({ sale }: { sale: Sale }) => (
  <section>
    <FieldHeading title="Desglose Monetario (PEN)" />
    <dl className={styles.amounts}>
      <dt>Operación Gravada (Base Imponible):</dt>
      <dd>{moneyText(sale.subtotalAmount ?? 0)}</dd>
      <dt>Impuesto General a las Ventas (IGV {trimDecimalZeros(saleIgvRate(sale))}%):</dt>
      <dd>{moneyText(sale.taxAmount ?? 0)}</dd>
      <dt>Importe Total a Pagar:</dt>
      <dd className={styles.total}>{moneyText(sale.totalAmount)}</dd>
    </dl>
  </section>
);

const Text = ({ title, children }: { title: string; children: string }) => (
  <section>
    <FieldHeading title={title} />
    <p className={styles.text}>{children}</p>
  </section>
);
