import { unitCostText } from "#catalog/unitCostRules";
import type { Product } from "#core/db/records/product";
import { weightedAverageCost } from "../averageCostRules";
import { unitOf } from "../entryUnitRules";
import styles from "./LineForm.module.css";

interface AverageCostPreviewProps {
  product: Product;
  /** Base units, and what one of them costs on this document. */
  incoming: number;
  cost: number;
}

/** What the product will cost once this line is in; other lines of the same product come on top. */
export function AverageCostPreview({ product, incoming, cost }: AverageCostPreviewProps) {
  const { currentStock, costPrice } = product;
  const unit = unitOf(product);
  const newCost = weightedAverageCost(currentStock, costPrice ?? 0, incoming, cost);
  return (
    <div className={styles.preview}>
      <dl>
        <div>
          <dt>Costo actual en catálogo:</dt>
          <dd>{unitCostText(costPrice)}</dd>
        </div>
        <div>
          <dt>Costo en esta factura:</dt>
          <dd>
            {unitCostText(cost)} / {unit}
          </dd>
        </div>
        <div>
          <dt>Nuevo costo promedio ponderado (PMP):</dt>
          <dd>
            <strong>{unitCostText(newCost)}</strong>
          </dd>
        </div>
      </dl>
      <p>
        Al guardar la factura, el costo unitario se actualiza con el precio medio ponderado,
        conforme a las normas contables (NIC 2 / SUNAT).
      </p>
    </div>
  );
}
