import { Camera, Check, ImageUp, LoaderCircle } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { classNames } from "#app/widgets/classNames";
import { useFormFactor } from "#app/widgets/formFactor";
import { Notice } from "#app/widgets/Notice";
import { formatMoney } from "#core/db/money/cents";
import styles from "./InvoiceScan.module.css";
import { maxScanPages } from "./scanDraftRules";
import { countLinesToReview, type ScanReview } from "./scanReviewRules";
import type { InvoiceScanFlow, ScanError, ScanPhase } from "./useInvoiceScan";

interface InvoiceScanStepsProps {
  flow: InvoiceScanFlow;
  onTakePhoto: () => void;
  onChooseFile: () => void;
  onDropFile: (file: File) => void;
  onReview: () => void;
  /** What was read stays. */
  onLeave: () => void;
  onDiscard: (draftId: string) => void;
}

const steps: readonly (readonly [phase: ScanPhase, label: string])[] = [
  ["UPLOADING", "Subiendo la foto"],
  ["READING", "Pemi está leyendo la factura"],
  ["MATCHING", "Buscando tus productos"],
];

const retryable: readonly ScanError["code"][] = [
  ...(["OFFLINE", "AI_UNAVAILABLE", "RATE_LIMIT", "BAD_RESPONSE", "NOT_KEPT"] as const),
];

/** Where an invoice is on its way from the paper to the review. */
export function InvoiceScanSteps(props: InvoiceScanStepsProps) {
  const { flow } = props;
  const { phase, error, review } = flow;
  const current = steps.findIndex(([step]) => step === phase);
  if (current >= 0) return <Progress current={current} onCancel={flow.cancel} />;
  if (phase === "ERROR" && error) {
    return (
      <>
        <Notice variant="danger">{error.message}</Notice>
        {retryable.includes(error.code) ? (
          <>
            <ActionButton label="Reintentar" size="lg" onClick={() => void flow.retry()} />
            <ActionButton label="Cancelar" variant="secondary" size="lg" onClick={flow.cancel} />
          </>
        ) : (
          <ActionButton label="Elegir otra foto" size="lg" onClick={flow.cancel} />
        )}
      </>
    );
  }
  return phase === "DONE" && review ? <Summary {...props} review={review} /> : <Start {...props} />;
}

const Progress = ({ current, onCancel }: { current: number; onCancel: () => void }) => (
  <>
    <ol className={styles.steps}>
      {steps.map(([step, label], place) => (
        <li
          key={step}
          aria-current={place === current ? "step" : undefined}
          className={classNames(place < current && styles.done, place > current && styles.later)}
        >
          {place < current && <Check size={20} />}
          {place === current && <LoaderCircle size={20} className={styles.turning} />}
          {label}
        </li>
      ))}
    </ol>
    <ActionButton label="Cancelar" variant="secondary" size="lg" onClick={onCancel} />
  </>
);

function Start({ onTakePhoto, onChooseFile, onDropFile }: InvoiceScanStepsProps) {
  const { formFactor } = useFormFactor();
  const drop = formFactor === "PHONE" ? "" : " También puedes arrastrar el archivo aquí.";
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the buttons do the same
    <div
      className={styles.start}
      onDragOver={(event) => event.preventDefault()}
      onDrop={(event) => {
        event.preventDefault();
        const [file] = event.dataTransfer.files;
        if (file) onDropFile(file);
      }}
    >
      <p>
        Pemi lee la factura del proveedor y te propone los productos. Tú revisas todo antes de
        recibir.
      </p>
      <ActionButton label="Tomar foto" icon={Camera} size="lg" onClick={onTakePhoto} />
      <ActionButton
        label="Elegir foto o archivo"
        icon={ImageUp}
        variant="secondary"
        size="lg"
        onClick={onChooseFile}
      />
      <p className={styles.soft}>JPEG, PNG, WebP o PDF de una página, hasta 4 MB.{drop}</p>
    </div>
  );
}

function Summary(props: InvoiceScanStepsProps & { review: ScanReview }) {
  const { flow, review, onTakePhoto, onChooseFile, onReview, onLeave, onDiscard } = props;
  const { supplier, document, lines, totalCents } = review.scan;
  const { series, number } = document;
  const toReview = countLinesToReview(review);
  const facts = [
    series && number && `${series}-${number}`,
    `${lines.length} ${lines.length === 1 ? "línea" : "líneas"}`,
    totalCents !== null && formatMoney(totalCents),
    flow.pages > 1 && `${flow.pages} hojas`,
  ];
  return (
    <>
      <div className={styles.summary}>
        <strong>{supplier.name || "Proveedor sin leer"}</strong>
        <span>{facts.filter(Boolean).join(" · ")}</span>
        <span className={toReview === 0 ? styles.done : styles.doubtful}>
          {toReview === 0
            ? "Todas las líneas tienen producto"
            : `${toReview} de ${lines.length} por revisar`}
        </span>
      </div>
      <ActionButton label="Revisar factura" size="lg" onClick={onReview} />
      {flow.canAddPage && (
        <>
          <ActionButton
            label={`Fotografiar otra hoja (${flow.pages + 1} de ${maxScanPages})`}
            icon={Camera}
            variant="secondary"
            size="lg"
            onClick={onTakePhoto}
          />
          <ActionButton
            label="Elegir otra hoja de la galería"
            icon={ImageUp}
            variant="secondary"
            size="lg"
            onClick={onChooseFile}
          />
        </>
      )}
      <ActionButton label="Guardar y salir" variant="secondary" size="lg" onClick={onLeave} />
      <ActionButton
        label="Descartar factura"
        variant="danger"
        size="lg"
        onClick={() => onDiscard(review.draft.id)}
      />
    </>
  );
}
