import { FieldHeading } from "#app/widgets/Field";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import type { Soles } from "#core/db/money/cents";
import { formatFixed } from "#core/db/money/numbers";
import { moneyText } from "#core/db/money/soles";
import styles from "./RecipeCosts.module.css";
import { goodMarginPercent, unitMargin } from "./recipeCostRules";
import { draftCosts, type RecipeDraft } from "./recipeDraftRules";

interface RecipeCostsProps {
  draft: RecipeDraft;
  /** What one unit is sold for. */
  price: Soles;
}

/** What the recipe costs as it is typed, and what stays of the price. */
export function RecipeCosts({ draft, price }: RecipeCostsProps) {
  const { batchCost, unitCost } = draftCosts(draft);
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

function marginTone(percent: number): "success" | "warning" | "danger" {
  if (percent >= goodMarginPercent) return "success";
  return percent > 0 ? "warning" : "danger";
}
