/*
 * Shows four key figures of the count items it is given: products, exact matches, differences and
 * their net value. The sums run on a deferred copy of the list, so typing a quantity is drawn
 * first and the figures catch up in a later render.
 */
import { useDeferredValue, useMemo } from "react";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import styles from "./CountKpis.module.css";
import { type CountItem, countFigures } from "./countRules";
import { signedSoles } from "./countTextRules";

/** How the whole count stands, whatever the list below is narrowed to. */
export function CountKpis({ items }: { items: readonly CountItem[] }) {
  const counted = useDeferredValue(items); // sums over thousands may follow a little later than the key
  // Needed for the deferral to pay off: in the urgent render counted is still the old array, so
  // the old sums are reused instead of being worked out again.
  const figures = useMemo(() => countFigures(counted), [counted]);
  const { missingCount, surplusCount, netFinancialImpact: impact } = figures;
  // With 3 missing and 2 surplus this is 5, shown above the text that splits it.
  const differentCount = missingCount + surplusCount;
  return (
    <KpiBand>
      <KpiCard
        label="Productos auditados"
        value={figures.totalProductsCount}
        detail="En catálogo activo"
      />
      <KpiCard
        label="Coincidencia exacta"
        value={figures.matchingCount}
        detail="Sin discrepancias"
        variant="success"
      />
      <KpiCard
        label="Con discrepancia"
        value={differentCount}
        detail={
          <span className={styles.detail}>
            {missingCount} faltantes / {surplusCount} sobrantes
          </span>
        }
        variant={differentCount > 0 ? "warning" : "default"}
      />
      <KpiCard
        label="Desbalance financiero"
        value={signedSoles(impact)}
        detail="A costo de reposición"
        variant={impact < 0 ? "danger" : impact > 0 ? "brand" : "default"}
      />
    </KpiBand>
  );
}
