import { CircleCheck, TriangleAlert } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { classNames } from "#app/widgets/classNames";
import { formatMoney, toCentsOrZero } from "#core/db/money/cents";
import { ReceptionTextField } from "#purchasing/reception/phone/ReceptionTextField";
import type { ScanIssue } from "../checks/scanIssueRules";
import styles from "./ReviewLineCard.module.css";
import {
  isFarFromUsualCost,
  type LineStatus,
  lineAmount,
  lineQuantityText,
  lineStatus,
  lineUnitName,
  type ReviewLine,
} from "./reviewLineRules";
import type { InvoiceReview } from "./useInvoiceReview";

interface ReviewLineCardProps {
  line: ReviewLine;
  /** Of the whole invoice. */
  issues: readonly ScanIssue[];
  review: InvoiceReview;
  onPick: () => void;
  onCreate: () => void;
}

const statusLabels: Readonly<Record<LineStatus, string>> = {
  REMOVED: "Línea quitada",
  SAFE: "Seguro",
  PROPOSED: "Confirma el producto",
  NONE: "Elige o quita esta línea",
};

/** A printed line and what of the store it is. */
export function ReviewLineCard(props: ReviewLineCardProps) {
  const { line, review } = props;
  const { printed } = line;
  const status = lineStatus(line);
  const Icon = status === "SAFE" ? CircleCheck : TriangleAlert;
  return (
    <li className={classNames(styles.card, styles[status])}>
      <p className={styles.status}>
        {status !== "REMOVED" && <Icon size={16} />}
        {statusLabels[status]}
      </p>
      <p className={styles.printed}>{printed.description || "Sin descripción"}</p>
      {status === "REMOVED" ? (
        <ActionButton
          label="Restaurar"
          variant="secondary"
          onClick={() => review.restoreLine(line)}
        />
      ) : (
        <LineEditor {...props} status={status} />
      )}
    </li>
  );
}

function LineEditor(props: ReviewLineCardProps & { status: LineStatus }) {
  const { line, review, status, onPick, onCreate } = props;
  const { printed, item } = line;
  const unit = lineUnitName(line);
  return (
    <>
      {item && (
        <button
          type="button"
          className={styles.item}
          aria-label={`Cambiar producto de ${printed.description}`}
          onClick={onPick}
        >
          <strong>{item.name}</strong>
          <span>{lineQuantityText(line)}</span>
        </button>
      )}
      {status === "PROPOSED" && (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a frame and a legend
        <div role="group" aria-label="Productos propuestos" className={styles.proposed}>
          {line.match.candidates.map((candidate) => (
            <ActionButton
              key={candidate.item.id}
              label={candidate.item.name}
              variant="secondary"
              onClick={() => review.choose(line, candidate)}
            />
          ))}
        </div>
      )}
      {!item && (
        <div className={styles.actions}>
          <ActionButton
            label={status === "PROPOSED" ? "Buscar otro" : "Buscar producto"}
            variant="secondary"
            onClick={onPick}
          />
          <ActionButton label="Crear producto nuevo" variant="secondary" onClick={onCreate} />
        </div>
      )}
      <div className={styles.fields}>
        <ReceptionTextField
          label={`Cantidad (${unit})`}
          inputMode="decimal"
          autoCapitalize="off"
          value={line.quantity}
          onChange={(quantity) => review.setQuantity(line, quantity)}
        />
        <ReceptionTextField
          label={`Costo por ${unit} (S/)`}
          inputMode="decimal"
          autoCapitalize="off"
          enterKeyHint="done"
          value={line.entryCost}
          onChange={(cost) => review.setEntryCost(line, cost)}
        />
      </div>
      {warningsOf(props).map((warning) => (
        <p key={warning} className={styles.warning}>
          {warning}
        </p>
      ))}
      <div className={styles.actions}>
        {review.isByLearnedName(line) && (
          <ActionButton
            label="Olvidar esta asociación"
            variant="secondary"
            onClick={() => void review.forgetAlias(line)}
          />
        )}
        {printed.review && !line.reviewed && item && (
          <ActionButton
            label="Está bien"
            variant="secondary"
            onClick={() => review.confirmLine(line)}
          />
        )}
        <ActionButton
          label="Quitar línea"
          variant="secondary"
          onClick={() => review.removeLine(line)}
        />
      </div>
    </>
  );
}

function warningsOf({ line, issues }: ReviewLineCardProps): string[] {
  const { printed, item } = line;
  const amount = lineAmount(line);
  const warnings = issues
    .filter(({ lineIndex }) => lineIndex === printed.index)
    .map(({ message }) => message);
  if (isFarFromUsualCost(line) && item) {
    const usual = formatMoney(toCentsOrZero(item.usualCost));
    warnings.unshift(`Precio muy distinto al habitual (${usual})`);
  }
  if (printed.amountCents !== null && amount !== null && printed.amountCents !== amount) {
    warnings.unshift(
      `Importe impreso ${formatMoney(printed.amountCents)}, calculado ${formatMoney(amount)}`,
    );
  }
  return warnings;
}
