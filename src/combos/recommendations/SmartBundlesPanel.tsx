import { RefreshCw } from "lucide-react";
import { useState } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { FilterChip } from "#app/widgets/FilterChip";
import { SectionCard } from "#app/widgets/SectionCard";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { formatFixed } from "#core/db/money/numbers";
import type { Product } from "#core/db/records/product";
import { occasionOf, occasionsFor } from "./bundleOccasionRules";
import type { BundleOccasion } from "./bundleTemplateRules";
import type { SmartBundleRecommendation } from "./bundleTextRules";
import styles from "./SmartBundlesPanel.module.css";
import { useSmartBundles } from "./useSmartBundles";

interface SmartBundlesPanelProps {
  products: readonly Product[];
  /** Makes a combo of a proposal. Missing for whoever may not. */
  onActivate: ((bundle: SmartBundleRecommendation) => void) | undefined;
}

/** Packs that the store could sell, made of its own products. */
export function SmartBundlesPanel({ products, onActivate }: SmartBundlesPanelProps) {
  const { store } = useSession();
  const [occasion, setOccasion] = useState<BundleOccasion | "TODOS">("TODOS");
  const { bundles, isLoading, regenerate } = useSmartBundles(products);
  const ofOccasion = (id: BundleOccasion) =>
    bundles.filter((one) => occasionOf(one.occasion).id === id);
  const shown = occasion === "TODOS" ? bundles : ofOccasion(occasion);

  return (
    <SectionCard
      title={
        <StatusBadge variant="brand" dot={false}>
          Recomendaciones automáticas por IA
        </StatusBadge>
      }
      subtitle="3 combos por tema protegidos con margen mínimo 18%"
      actions={
        <ActionButton
          label={isLoading ? "Conectando con IA..." : "Regenerar con IA"}
          icon={RefreshCw}
          variant="secondary"
          disabled={isLoading}
          onClick={regenerate}
        />
      }
    >
      <div className={styles.content}>
        <div className={styles.chips}>
          <FilterChip
            label={`Todos (${bundles.length})`}
            isActive={occasion === "TODOS"}
            onClick={() => setOccasion("TODOS")}
          />
          {occasionsFor(store?.businessType).map(({ id, label }) => (
            <FilterChip
              key={id}
              label={`${label} (${ofOccasion(id).length})`}
              isActive={occasion === id}
              onClick={() => setOccasion(id)}
            />
          ))}
        </div>
        {shown.length === 0 && (
          <p role="status" className={styles.nothing}>
            {isLoading && bundles.length === 0
              ? "Consultando modelos de IA y analizando inventario..."
              : "No hay recomendaciones activas en esta categoría."}
          </p>
        )}
        <ul aria-label="Recomendaciones" className={styles.bundles}>
          {shown.map((bundle) => (
            <BundleCard
              key={`${bundle.bundleName} ${bundle.items.map(({ productId }) => productId)}`}
              bundle={bundle}
              onActivate={onActivate && (() => onActivate(bundle))}
            />
          ))}
        </ul>
      </div>
    </SectionCard>
  );
}

interface BundleCardProps {
  bundle: SmartBundleRecommendation;
  onActivate: (() => void) | undefined;
}

function BundleCard({ bundle, onActivate }: BundleCardProps) {
  const { bundleName, items, discountPct } = bundle;
  const { label, tone } = occasionOf(bundle.occasion);
  return (
    <li className={styles.bundle}>
      <div className={styles.facts}>
        <StatusBadge variant={tone}>{label}</StatusBadge>
        <span className={styles.margin}>Margen {formatFixed(bundle.projectedMarginPct, 1)}%</span>
      </div>
      <h3>{bundleName}</h3>
      <p>{bundle.synergyReason}</p>
      {items.length > 0 && (
        <p className={styles.products}>{items.map(({ productName }) => productName).join(" + ")}</p>
      )}
      <p>{bundle.financialImpactText}</p>
      <div className={styles.end}>
        <span>
          <span className={styles.priceLabel}>Precio Pack</span>
          <strong className={styles.price}>S/ {formatFixed(bundle.finalPrice, 2)}</strong>
          {discountPct > 0 && (
            <span className={styles.discount}> -{formatFixed(discountPct, 0)}%</span>
          )}
        </span>
        {onActivate && (
          <ActionButton label="Activar Pack en 1 Clic" variant="secondary" onClick={onActivate} />
        )}
      </div>
    </li>
  );
}
