import { SectionCard } from "#app/widgets/SectionCard";
import type { ProductId } from "#core/db/records/ids";
import { quantityText } from "../kitchen/stationRules";
import styles from "./DishSummary.module.css";
import { type KitchenCard, summarizeKitchenDishes } from "./kitchenCardRules";

interface DishSummaryProps {
  cards: readonly KitchenCard[];
  productNames: ReadonlyMap<ProductId, string>;
}

/** How many of each dish are left to prepare, whoever ordered them. */
export function DishSummary({ cards, productNames }: DishSummaryProps) {
  const totals = summarizeKitchenDishes(cards, productNames);
  return (
    <section aria-label="Resumen por plato">
      <SectionCard title="Por preparar">
        {totals.length === 0 && <p>No hay platos pendientes</p>}
        <ul className={styles.dishes}>
          {totals.map(({ key, quantity, measure, name, modifiers }) => (
            <li key={key} className={styles.dish}>
              <strong className={styles.quantity}>{quantityText(quantity, measure)}</strong>
              <span>
                {name}
                {modifiers.length > 0 && (
                  <span className={styles.modifiers}>
                    {modifiers.map((modifier) => `+ ${modifier}`).join(" ")}
                  </span>
                )}
              </span>
            </li>
          ))}
        </ul>
      </SectionCard>
    </section>
  );
}
