import { ChevronRight, CircleCheck, TriangleAlert } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { classNames } from "#app/widgets/classNames";
import { formatMoney } from "#core/db/money/cents";
import { commaQuantityError, withoutCurrency } from "#core/db/money/soles";
import { ReceptionTextField } from "#purchasing/reception/phone/ReceptionTextField";
import { PackField } from "./PackField";
import styles from "./ReviewLineCard.module.css";
import {
  costDoubt,
  type LineStatus,
  lineAmount,
  lineQuantityText,
  lineStatus,
  lineUnitName,
  type ReviewLine,
} from "./reviewLineRules";
import type { InvoiceReviewing } from "./useInvoiceReview";

interface ReviewLineCardProps {
  line: ReviewLine;
  warnings: readonly string[];
  reviewing: InvoiceReviewing;
  onSearch: () => void;
  onCreate: () => void;
}

const statusLabels: Record<LineStatus, string> = {
  REMOVED: "Línea quitada",
  SAFE: "Seguro",
  PACK: "Elige en qué vino",
  PROPOSED: "Confirma el producto",
  NONE: "Elige o quita esta línea",
};

/** One printed line, and what comes in for it. */
export function ReviewLineCard(props: ReviewLineCardProps) {
  const { line, reviewing, onSearch, onCreate } = props;
  const { lineIndex, printed, item, match, reviewed } = line;
  const status = lineStatus(line);
  const description = printed.description || "Sin descripción";
  const Mark = status === "SAFE" ? CircleCheck : TriangleAlert;
  const unitName = lineUnitName(line);

  return (
    <li className={classNames(styles.card, styles[status])}>
      <p className={styles.status}>
        {status !== "REMOVED" && <Mark size={16} />}
        {statusLabels[status]}
      </p>
      <p className={styles.printed}>{description}</p>
      {status === "REMOVED" ? (
        <ActionButton
          label="Restaurar"
          variant="secondary"
          size="sm"
          onClick={() => reviewing.restoreLine(lineIndex)}
        />
      ) : (
        <>
          {item && (
            <button
              type="button"
              aria-label={`Cambiar producto de ${description}`}
              className={styles.item}
              onClick={onSearch}
            >
              <span>
                <strong>{item.name}</strong>
                <small>{lineQuantityText(line)}</small>
              </span>
              <ChevronRight size={20} />
            </button>
          )}
          {status === "PROPOSED" && (
            // biome-ignore lint/a11y/useSemanticElements: a fieldset is for fields
            <div role="group" aria-label="Productos propuestos" className={styles.proposed}>
              {match.candidates.map((candidate) => (
                <ActionButton
                  key={`${candidate.item.itemType} ${candidate.item.id}`}
                  label={candidate.item.name}
                  variant="secondary"
                  onClick={() => reviewing.choose(lineIndex, candidate)}
                />
              ))}
            </div>
          )}
          {!item && (
            <div className={styles.actions}>
              <ActionButton
                label={status === "PROPOSED" ? "Buscar otro" : "Buscar producto"}
                variant="secondary"
                onClick={onSearch}
              />
              <ActionButton label="Crear producto nuevo" variant="secondary" onClick={onCreate} />
            </div>
          )}
          <PackField line={line} onChoose={reviewing.choosePack} />
          <div className={styles.fields}>
            <ReceptionTextField
              label={`Cantidad (${unitName})`}
              inputMode="decimal"
              autoCapitalize="none"
              value={line.quantity}
              error={commaQuantityError(line.quantity, unitName)}
              onChange={(quantity) => reviewing.setQuantity(lineIndex, quantity)}
            />
            <ReceptionTextField
              label={`Costo por ${unitName} (S/)`}
              inputMode="decimal"
              autoCapitalize="none"
              enterKeyHint="done"
              value={line.entryCost}
              onChange={(cost) => reviewing.setEntryCost(lineIndex, withoutCurrency(cost))}
            />
          </div>
          {[...amountWarnings(line, reviewing.pricesWithoutIgv), ...props.warnings].map(
            (warning) => (
              <p key={warning} className={styles.warning}>
                {warning}
              </p>
            ),
          )}
          <div className={styles.actions}>
            {reviewing.isByLearnedName(lineIndex) && (
              <ActionButton
                label="Olvidar esta asociación"
                variant="secondary"
                size="sm"
                onClick={() => reviewing.forgetAlias(lineIndex)}
              />
            )}
            {printed.review && !reviewed && item && (
              <ActionButton
                label="Está bien"
                size="sm"
                variant="secondary"
                onClick={() => reviewing.confirmLine(lineIndex)}
              />
            )}
            <ActionButton
              label="Quitar línea"
              size="sm"
              variant="secondary"
              onClick={() => reviewing.removeLine(lineIndex)}
            />
          </div>
        </>
      )}
    </li>
  );
}

function amountWarnings(line: ReviewLine, pricesWithoutIgv: boolean): string[] {
  const { printed } = line;
  const amount = lineAmount(line);
  const isOther = printed.amountCents !== null && amount !== null && printed.amountCents !== amount;
  const doubt = costDoubt(line, pricesWithoutIgv);
  return [
    ...(isOther
      ? [`Importe impreso ${formatMoney(printed.amountCents)}, calculado ${formatMoney(amount)}`]
      : []),
    ...(doubt ? [doubt] : []),
  ];
}
