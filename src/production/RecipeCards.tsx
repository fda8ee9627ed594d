/*
 * Draws a card for each recipe with its yield, unit cost and ingredients, and with price and
 * margin as long as its product exists. RecipeCards pairs each recipe with its product by id and
 * hands both to RecipeCard, which holds no state and reports edits and baking through the
 * callbacks. The cost is the one stored in the recipe, while the price is that of the product now,
 * so a new price moves the margin without the recipe being saved again.
 */
import { ChefHat, NotebookText, Pencil, Plus } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { IconButton } from "#app/widgets/IconButton";
import { SectionCard } from "#app/widgets/SectionCard";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { formatFixed } from "#core/db/money/numbers";
import { moneyText } from "#core/db/money/soles";
import type { Product } from "#core/db/records/product";
import type { Recipe } from "#core/db/records/production";
import { productGoneText } from "./productionRunRules";
import styles from "./RecipeCards.module.css";
import { goodMarginPercent, unitMargin } from "./recipeCostRules";

interface RecipeCardsProps {
  recipes: readonly Recipe[];
  products: readonly Product[];
  /**
   * Takes away the buttons for creating, editing and baking; the foot of the card then says that
   * it can only be read.
   */
  isReadOnly: boolean;
  onNew: () => void;
  onEdit: (recipe: Recipe) => void;
  onBake: (recipe: Recipe) => void;
}

export function RecipeCards(props: RecipeCardsProps) {
  const { recipes, products, isReadOnly, onNew } = props;
  // The production screen passes the list after its search, so this shows when nothing matches as
  // well as when there is no recipe yet.
  if (recipes.length === 0) {
    return (
      <SectionCard>
        <EmptyState
          icon={NotebookText}
          title="No se encontraron recetas"
          description="Crea tu primera formula tecnica para definir los ingredientes, rendimiento y costo exacto por unidad."
          action={
            !isReadOnly && <ActionButton label="Crear Ficha Tecnica" icon={Plus} onClick={onNew} />
          }
        />
      </SectionCard>
    );
  }
  // Recipe and product come after the spread props and complete them. The product is undefined if
  // no product has the recipe's productId; the card is still drawn then.
  return (
    <ul aria-label="Recetas" className={styles.cards}>
      {recipes.map((recipe) => (
        <li key={recipe.id} className={styles.card}>
          <RecipeCard
            {...props}
            recipe={recipe}
            product={products.find(({ id }) => id === recipe.productId)}
          />
        </li>
      ))}
    </ul>
  );
}

/**
 * Picks these members from the list's props, so a changed callback signature reaches the card too.
 */
interface RecipeCardProps extends Pick<RecipeCardsProps, "isReadOnly" | "onEdit" | "onBake"> {
  recipe: Recipe;
  product: Product | undefined;
}

function RecipeCard({ recipe, product, isReadOnly, onEdit, onBake }: RecipeCardProps) {
  // A recipe without a stored cost counts as 0, which shows as its unit cost and goes into the
  // margin.
  const { productName, ingredients, estimatedUnitCost = 0 } = recipe;
  // The 0 for a missing product only keeps the calculation going: price and margin are not drawn
  // in that case, and the text about the missing product takes their place.
  const price = product?.price ?? 0;
  const margin = unitMargin(price, estimatedUnitCost);
  // There are three cases for the footer: read-only shows the badge, even without a product;
  // otherwise an existing product brings the baking button; without a product there is no footer,
  // so nothing can be baked from this card. A margin of exactly goodMarginPercent already gets the
  // good style. An empty category falls back to "Produccion", just as a missing product does.
  return (
    <>
      <header className={styles.header}>
        <div>
          <span className={styles.soft}>{product?.category || "Produccion"}</span>
          <h2>{productName}</h2>
        </div>
        {!isReadOnly && (
          <IconButton
            icon={Pencil}
            label={`Editar receta de ${productName}`}
            title="Editar receta"
            onClick={() => onEdit(recipe)}
          />
        )}
      </header>
      <dl className={styles.figures}>
        <div>
          <dt>Rendimiento</dt>
          <dd>
            {recipe.yieldQuantity} {recipe.yieldUnit}
          </dd>
        </div>
        <div>
          <dt>Costo Unitario</dt>
          <dd>S/ {formatFixed(estimatedUnitCost, 3)}</dd>
        </div>
      </dl>
      <section className={styles.ingredients}>
        <h3>Insumos por Hornada ({ingredients.length}):</h3>
        <ul>
          {ingredients.map(({ id, rawMaterialName, quantityRequired, unitOfMeasure }) => (
            <li key={id} className={styles.row}>
              <span>{rawMaterialName}</span>
              <span className={styles.amount}>
                {quantityRequired} {unitOfMeasure}
              </span>
            </li>
          ))}
        </ul>
      </section>
      {product ? (
        <>
          <div className={styles.row}>
            <span>Precio Venta POS:</span>
            <strong>{moneyText(price)}</strong>
          </div>
          <div className={styles.row}>
            <span>Margen Teorico:</span>
            <strong className={margin.percent >= goodMarginPercent ? styles.good : styles.low}>
              {margin.percent}% (+S/ {formatFixed(margin.amount, 2)})
            </strong>
          </div>
        </>
      ) : (
        <p className={styles.low}>{productGoneText(productName)}</p>
      )}
      {(isReadOnly || product) && (
        <footer className={styles.footer}>
          {isReadOnly ? (
            <StatusBadge dot={false}>Solo Lectura</StatusBadge>
          ) : (
            <ActionButton
              label={`Hornear Lote de ${productName}`}
              icon={ChefHat}
              variant="secondary"
              onClick={() => onBake(recipe)}
            />
          )}
        </footer>
      )}
    </>
  );
}
