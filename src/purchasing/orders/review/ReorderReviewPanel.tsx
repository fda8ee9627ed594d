/*
 * Offers a review of the suggested order by a model and lists the changes it proposes. All state
 * and actions come from useReorderReview, which works on the order being edited; the panel only
 * shows them. A click starts the review, after which there is an error, a notice that nothing
 * needs changing, or a list of proposals. Each proposal can be accepted or dismissed, and all can
 * be accepted at once.
 */
import { Sparkles } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { SectionCard } from "#app/widgets/SectionCard";
import type { OrderEditing } from "../editor/useOrderEditor";
import { formatOrderQuantity } from "../orderFormat";
import styles from "./ReorderReviewPanel.module.css";
import { useReorderReview } from "./useReorderReview";

/** What a model would order otherwise, to be accepted one by one. */
export function ReorderReviewPanel({ editing }: { editing: OrderEditing }) {
  // What is shown is taken out by name, and the actions stay together in "review". The unchanged
  // count is undefined as long as there is nothing to report; the check below is against
  // undefined, so a count of 0 would still show its notice.
  const { online, isLoading, error, pending, unchangedCount, ...review } =
    useReorderReview(editing);
  // Stands after the hook, because React needs the same hooks to run in every render. Without a
  // connection the whole panel goes, including proposals that are still open.
  if (!online) return null;
  return (
    <SectionCard>
      <div className={styles.panel}>
        <div className={styles.question}>
          <ActionButton
            label={isLoading ? "Revisando..." : "Revisar con IA"}
            icon={Sparkles}
            variant="secondary"
            disabled={isLoading}
            onClick={review.review}
          />
          <p className={styles.hint}>
            Solo se envían ventas por semana, stock y sugerido. No viajan clientes ni nombres.
          </p>
        </div>
        {error && <Notice variant="danger">{error}</Notice>}
        {unchangedCount !== undefined && (
          <Notice variant="success">
            La IA no propone cambios: el sugerido de {unchangedCount} productos se ve bien.
          </Notice>
        )}
        {pending.length > 0 && (
          <>
            <div className={styles.heading}>
              <h3>{pending.length} ajustes propuestos</h3>
              <ActionButton
                label="Aceptar todos"
                variant="secondary"
                size="sm"
                onClick={review.acceptAll}
              />
            </div>
            <ul className={styles.proposals}>
              {pending.map((proposal) => {
                // The change is in packs and its sign decides the style. A positive number gets
                // its plus here, while a negative one brings its own minus: 3 shows as "+3" and -2
                // as "-2".
                const { ref, productName, deltaPacks, current, proposed, reason } = proposal;
                // The ref is an ordinary field of the proposal and has to be unique in the list,
                // as React tells the rows apart by it.
                return (
                  <li key={ref} className={styles.proposal}>
                    <div className={styles.texts}>
                      <strong>{productName}</strong>{" "}
                      <span className={deltaPacks > 0 ? styles.more : styles.less}>
                        {deltaPacks > 0 && "+"}
                        {deltaPacks}
                      </span>{" "}
                      ({formatOrderQuantity(current)} a {formatOrderQuantity(proposed)})
                      <p className={styles.hint}>{reason}</p>
                    </div>
                    <ActionButton
                      label="Aceptar"
                      variant="secondary"
                      size="sm"
                      aria-label={`Aceptar el ajuste de ${productName}`}
                      onClick={() => review.accept(proposal)}
                    />
                    <ActionButton
                      label="Descartar"
                      variant="secondary"
                      size="sm"
                      aria-label={`Descartar el ajuste de ${productName}`}
                      onClick={() => review.dismiss(proposal)}
                    />
                  </li>
                );
              })}
            </ul>
          </>
        )}
      </div>
    </SectionCard>
  );
}
