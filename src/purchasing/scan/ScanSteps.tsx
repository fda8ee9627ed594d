import { Camera, CircleCheck, FileUp, LoaderCircle } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { classNames } from "#app/widgets/classNames";
import { useFormFactor } from "#app/widgets/formFactor";
import { Notice } from "#app/widgets/Notice";
import { formatMoney } from "#core/db/money/cents";
import styles from "./ScanSteps.module.css";
import { maxScanPages } from "./scanDraftRules";
import { countLinesToReview, type ScanReview } from "./scanReviewRules";
import type { InvoiceScanFlow, ScanError, ScanPhase } from "./useInvoiceScan";

interface ScanStepsProps {
  scan: InvoiceScanFlow;
  onTakePhoto: () => void;
  onChooseFile: () => void;
  /** For a file that was dropped. */
  onFile: (file: Blob) => void;
  onReview: () => void;
  onLeave: () => void;
  onDiscard: (draftId: string) => Promise<void>;
}

const progressSteps: readonly (readonly [ScanPhase, string])[] = [
  ["UPLOADING", "Subiendo la foto"],
  ["READING", "Pemi está leyendo la factura"],
  ["MATCHING", "Buscando tus productos"],
];

/** Another try with the same file can help. */
const retryableScanErrors: readonly ScanError["code"][] = [
  "OFFLINE",
  "AI_UNAVAILABLE",
  "RATE_LIMIT",
  "BAD_RESPONSE",
  "NOT_KEPT",
];

/** What the scan waits for, or came to. */
export function ScanSteps(props: ScanStepsProps) {
  const { phase, error, review, retry, cancel } = props.scan;
  const current = progressSteps.findIndex(([step]) => step === phase);
  if (current >= 0) {
    return (
      <>
        <ol className={styles.progress} aria-label="Avance de la lectura">
          {progressSteps.map(([step, label], place) => (
            <li
              key={step}
              aria-current={place === current ? "step" : undefined}
              className={classNames(
                place < current && styles.done,
                place > current && styles.later,
              )}
            >
              {place < current && <CircleCheck size={20} />}
              {place === current && <LoaderCircle size={20} className={styles.turning} />}
              {label}
            </li>
          ))}
        </ol>
        <ActionButton label="Cancelar" variant="secondary" onClick={cancel} />
      </>
    );
  }
  if (phase === "ERROR" && error) {
    return (
      <>
        <Notice variant="danger">{error.message}</Notice>
        {retryableScanErrors.includes(error.code) ? (
          <>
            <ActionButton label="Reintentar" onClick={() => void retry()} />
            <ActionButton label="Cancelar" variant="secondary" onClick={cancel} />
          </>
        ) : (
          <ActionButton label="Elegir otra foto" onClick={cancel} />
        )}
        {error.code !== "CREDIT_NOTE" && (
          <p className={styles.hint}>También puedes cerrar y agregar los productos a mano.</p>
        )}
      </>
    );
  }
  return phase === "DONE" && review ? (
    <ScanSummary {...props} review={review} />
  ) : (
    <ScanStart {...props} />
  );
}

function ScanStart({ onTakePhoto, onChooseFile, onFile }: ScanStepsProps) {
  const { formFactor } = useFormFactor();
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: dropping a file is a short cut; the buttons do the same
    <div
      className={styles.start}
      onDragOver={(event) => event.preventDefault()}
      onDrop={(event) => {
        event.preventDefault();
        const [file] = event.dataTransfer.files;
        if (file) onFile(file);
      }}
    >
      <p>
        Pemi lee la factura del proveedor y te propone los productos. Tú revisas todo antes de
        recibir.
      </p>
      <ActionButton label="Tomar foto" icon={Camera} size="lg" onClick={onTakePhoto} />
      <ActionButton
        label="Elegir foto o archivo"
        icon={FileUp}
        size="lg"
        variant="secondary"
        onClick={onChooseFile}
      />
      <p className={styles.hint}>
        JPEG, PNG, WebP o PDF de una página, hasta 4 MB.
        {formFactor !== "PHONE" && " También puedes arrastrar el archivo aquí."}
      </p>
    </div>
  );
}

function ScanSummary({ review, ...props }: ScanStepsProps & { review: ScanReview }) {
  const { scan, onTakePhoto, onChooseFile, onReview, onLeave, onDiscard } = props;
  const { supplier, lines } = review.scan;
  const toReview = countLinesToReview(review);
  return (
    <>
      <section className={styles.summary} aria-label="Factura leída">
        <strong>{supplier.name || "Proveedor sin leer"}</strong>
        <p>{documentFacts(review).join(" · ")}</p>
        <p className={toReview > 0 ? styles.warning : styles.success}>
          {toReview > 0
            ? `${toReview} de ${lines.length} por revisar`
            : "Todas las líneas tienen producto"}
        </p>
      </section>
      <ActionButton label="Revisar factura" size="lg" onClick={onReview} />
      {scan.canAddPage && (
        <>
          <ActionButton
            label={`Fotografiar otra hoja (${scan.pages + 1} de ${maxScanPages})`}
            icon={Camera}
            variant="secondary"
            onClick={onTakePhoto}
          />
          <ActionButton
            label="Elegir otra hoja de la galería"
            icon={FileUp}
            variant="secondary"
            onClick={onChooseFile}
          />
        </>
      )}
      <ActionButton label="Guardar y salir" variant="secondary" onClick={onLeave} />
      <ActionButton
        label="Descartar factura"
        variant="secondary"
        onClick={() => void onDiscard(review.draft.id)}
      />
    </>
  );
}

function documentFacts({ scan, draft }: ScanReview): string[] {
  const { series, number } = scan.document;
  const { length } = scan.lines;
  return [
    ...(series && number ? [`${series}-${number}`] : []),
    `${length} ${length === 1 ? "línea" : "líneas"}`,
    ...(scan.totalCents === null ? [] : [formatMoney(scan.totalCents)]),
    ...(draft.scans.length > 1 ? [`${draft.scans.length} hojas`] : []),
  ];
}
