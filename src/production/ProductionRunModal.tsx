/*
 * Asks for a recipe, a number of batches and notes, and records the run through the inventory
 * service. The plan is worked out again at each render from the chosen recipe, the typed number
 * and the raw materials, and feeds the preview, the costs and the question. Submitting checks the
 * input first; if stock is short or the amount unusual, it stops and opens a question, whose
 * confirm button runs the same action again with true. After the save the caller refreshes its
 * lists, then the form closes and a toast appears.
 */
import { ChefHat } from "lucide-react";
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ConfirmDialog } from "#app/widgets/ConfirmDialog";
import { FieldGrid } from "#app/widgets/Field";
import { FilterChip } from "#app/widgets/FilterChip";
import { FormDialog } from "#app/widgets/FormDialog";
import { SelectField } from "#app/widgets/SelectField";
import { NumberField, TextField } from "#app/widgets/TextField";
import { showToast } from "#app/widgets/toasts";
import { useAction } from "#app/widgets/useAction";
import { finiteOrZero, formatFixed, sumRounded } from "#core/db/money/numbers";
import { moneyText, parseQuantityInput } from "#core/db/money/soles";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { ProductionRun, Recipe } from "#core/db/records/production";
import styles from "./ProductionRunModal.module.css";
import { batchesError, isUnusualRun, planRun, productGoneText } from "./productionRunRules";
import { RunIngredients } from "./RunIngredients";

interface ProductionRunModalProps {
  /** The one to begin with, if somebody chose it already. */
  firstRecipe: Recipe | null;
  recipes: readonly Recipe[];
  /** What was baked before, to notice a slip of the finger. */
  runs: readonly ProductionRun[];
  products: readonly Product[];
  rawMaterials: readonly RawMaterial[];
  onBaked: () => Promise<void>;
  onClose: () => void;
}

/** Bakes some batches of a recipe. What it takes and gives is shown before, with the stock as it is now. */
export function ProductionRunModal(props: ProductionRunModalProps) {
  const { recipes, products, rawMaterials, onBaked, onClose } = props;
  const { user } = useSession();
  // Keeps the id and not the record, so the recipe is looked up in the current list at each
  // render. The first recipe counts only when the form opens.
  const [recipeId, setRecipeId] = useState(props.firstRecipe?.id ?? "");
  // Kept as text, so that a half-typed amount such as "0." stays in the field as it is.
  const [typedBatches, setTypedBatches] = useState("1");
  const [notes, setNotes] = useState("");
  const [isAsking, setIsAsking] = useState(false);
  const recipe = recipes.find(({ id }) => id === recipeId);
  // Undefined without a recipe, but also when the recipe's product is gone; only the second case
  // shows an error at the field.
  const product = products.find(({ id }) => id === recipe?.productId);
  // Always a finite number, so the plan and the titles can count with it while the text is not yet
  // a usable amount.
  const batches = finiteOrZero(parseQuantityInput(typedBatches));
  // Undefined until a recipe is chosen; the preview and the ingredient list wait for it, and the
  // costs show 0 meanwhile.
  const plan = recipe && planRun(recipe, batches, rawMaterials);
  // Compares only with runs of the same recipe, so the habits of one product don't decide what is
  // unusual for another.
  const isUnusual = isUnusualRun(
    batches,
    props.runs.filter((run) => run.recipeId === recipe?.id),
  );
  // Used in the question and in the toast: 150 units of a recipe without a yield unit read "150
  // unidades de" and the product name.
  const output = plan && `${plan.units} ${recipe.yieldUnit || "unidades"} de ${recipe.productName}`;

  // A confirmed run goes through all the checks again, since isConfirmed skips only the question.
  // What is thrown here ends the action before anything is stored.
  const bake = useAction<[isConfirmed?: boolean]>(async (isConfirmed) => {
    if (!recipe) throw new Error("Por favor selecciona una receta.");
    const problem = batchesError(batches);
    if (problem) throw new Error(problem);
    if (!product) return; // its field says so
    // One question covers both reasons, and one yes answers both. If both hold, its title speaks
    // of the unusual amount and its body has a paragraph for each.
    const needsAnswer = (plan?.isShort || isUnusual) && !isConfirmed;
    // On a confirmed run this sets false, so the question goes away before the save begins. If the
    // save fails, the form is still open with what was typed.
    setIsAsking(needsAnswer);
    if (needsAnswer) return;
    await serviceRegistry.inventory.executeProductionRun({
      recipe,
      batches,
      rawMaterials,
      currentUser: user,
      notes: notes.trim() || undefined,
    });
    // Waited for before closing, so that the screen behind shows the new stock and run once the
    // form is gone.
    await onBaked();
    onClose();
    showToast(`Hornada registrada: +${output}.`);
  }, "Error al registrar la hornada.");

  // The field and the quick chips both come through here, so either one clears an error about the
  // earlier number.
  function typeBatches(text: string) {
    setTypedBatches(text);
    bake.clearError();
  }

  // A chip is lit by comparing text, not numbers: typing "1" lights the chip "1", while "1.0"
  // lights none although both count as one batch.
  return (
    <FormDialog
      title="Lanzar Hornada / Lote de Produccion"
      icon={ChefHat}
      submitLabel={bake.isRunning ? "Registrando..." : "Hornear y Cargar al Mostrador"}
      action={bake}
      onClose={onClose}
      wide
    >
      <p>Transforma materias primas en pan fresco disponible para la venta</p>
      <SelectField
        label="Receta / Producto a Hornear *"
        placeholder="Elige una receta"
        options={recipes.map((one) => ({
          value: one.id,
          label: `${one.productName} - Rendimiento: ${one.yieldQuantity} ${one.yieldUnit} por lote (Costo: ${moneyText(one.estimatedUnitCost)}/u)`,
        }))}
        value={recipe?.id ?? ""}
        error={recipe && !product ? productGoneText(recipe.productName) : undefined}
        onChange={(id) => {
          // The number of batches and the notes stay when the recipe changes; just the error goes,
          // as it may concern the earlier choice.
          setRecipeId(id);
          bake.clearError();
        }}
      />
      <FieldGrid>
        <div className={styles.batches}>
          <NumberField
            label="Numero de Hornadas / Tandas"
            value={typedBatches}
            onChange={typeBatches}
          />
          <div className={styles.quick}>
            {["0.5", "1", "2"].map((amount) => (
              <FilterChip
                key={amount}
                label={amount}
                isActive={typedBatches === amount}
                onClick={() => typeBatches(amount)}
              />
            ))}
          </div>
        </div>
        {plan && product && (
          <RunOutput recipe={recipe} units={plan.units} stock={product.currentStock} />
        )}
      </FieldGrid>
      {plan && (
        <RunIngredients
          ingredients={plan.ingredients}
          isShort={plan.isShort}
          title={`Descuento Automatico de Insumos (${batches} ${batches === 1 ? "hornada" : "hornadas"})`}
        />
      )}
      <FieldGrid>
        <TextField
          label="Observaciones de la Hornada"
          placeholder="Ej. Hornada de primera hora, masa bien fermentada"
          value={notes}
          onChange={setNotes}
        />
        <TextField label="Responsable" value={user.name} readOnly />
      </FieldGrid>
      <div className={styles.cost}>
        <span>Costo Total Estimado de Hornada</span>
        <strong>{moneyText(plan?.totalCost ?? 0)}</strong>
        <span className={styles.soft}>
          Costo unitario calculado: S/ {formatFixed(plan?.unitCost ?? 0, 3)} por{" "}
          {recipe?.yieldUnit || "u"}
        </span>
      </div>
      {isAsking && (
        <ConfirmDialog
          title={isUnusual ? `¿Hornear ${batches} tandas?` : "Insumos insuficientes"}
          confirmLabel="Registrar hornada"
          action={{ ...bake, run: () => bake.run(true) }}
          onClose={() => setIsAsking(false)}
        >
          {isUnusual && <p>Son {output}: mucho más que una hornada habitual.</p>}
          {plan?.isShort && (
            <>
              <p>Uno o mas insumos no tienen suficiente stock en almacen.</p>
              <br />
              <p>
                ¿Deseas registrar la hornada de todos modos? El inventario de insumos quedara en
                saldo negativo.
              </p>
            </>
          )}
        </ConfirmDialog>
      )}
    </FormDialog>
  );
}

interface RunOutputProps {
  recipe: Recipe;
  units: number;
  /** Of the product, now. */
  stock: number;
}

/**
 * The new stock is rounded to four decimals to hide binary fractions: 0.1 in stock plus 0.2 baked
 * shows 0.3, not 0.30000000000000004.
 */
const RunOutput = ({ recipe, units, stock }: RunOutputProps) => (
  <div className={styles.output}>
    <span className={styles.soft}>Ingreso al Mostrador (POS)</span>
    <strong>+{units}</strong>
    <span>
      {recipe.yieldUnit || "unidades"} de {recipe.productName}
    </span>
    <span className={styles.soft}>
      Stock actual en vitrina: {stock} u -&gt; Nuevo: {sumRounded([stock, units], 4)} u
    </span>
  </div>
);
