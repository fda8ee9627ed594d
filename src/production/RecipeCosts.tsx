/*
 * Turns the recipe draft and the chosen product into four figures: batch cost, unit cost, price
 * and margin. Nothing is stored, so they follow the draft at each render.
 */
import { FieldHeading } from "#app/widgets/Field";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { formatFixed } from "#core/db/money/numbers";
import { moneyText } from "#core/db/money/soles";
import type { Product } from "#core/db/records/product";
import styles from "./RecipeCosts.module.css";
import { goodMarginPercent, unitMargin } from "./recipeCostRules";
import { draftCosts, type RecipeDraft } from "./recipeDraftRules";

interface RecipeCostsProps {
  draft: RecipeDraft;
  /** What is made; nothing until somebody chooses it. */
  product: Product | undefined;
}

/** What the recipe costs as it is typed, and what stays of the price. */
export function RecipeCosts({ draft, product }: RecipeCostsProps) {
  // Without a product the price is 0, and the margin is worked out against that.
  const { price = 0 } = product ?? {};
  const { batchCost, unitCost } = draftCosts(draft, product);
  const margin = unitMargin(price, unitCost);
  return (
    <section className={styles.costs}>
      <FieldHeading title="Análisis de Costos y Rentabilidad Teórica" />
      <KpiBand>
        <KpiCard label="Costo Total Hornada" value={moneyText(batchCost)} />
        <KpiCard
          label="Costo Unitario"
          value={`S/ ${formatFixed(unitCost, 3)}`}
          detail={`por ${draft.yieldUnit}`}
        />
        <KpiCard label="Precio de Venta" value={moneyText(price)} />
        <KpiCard
          label="Margen Bruto"
          value={`${margin.percent}%`}
          detail={`(Ganancia: ${moneyText(margin.amount)}/u)`}
          variant={marginTone(margin.percent)}
        />
      </KpiBand>
    </section>
  );
}

/**
 * The bounds are tested from the top down. Exactly goodMarginPercent is a success, a smaller
 * margin above 0 a warning, and 0 or a loss is danger. The recipe cards use the same limit for
 * their good style.
 */
function marginTone(percent: number): "success" | "warning" | "danger" {
  if (percent >= goodMarginPercent) return "success";
  return percent > 0 ? "warning" : "danger";
}
