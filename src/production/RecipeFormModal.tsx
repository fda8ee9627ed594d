/*
 * Creates a recipe or edits one, working on a draft that is turned into a recipe only on saving.
 * The draft is the single state behind the fields, the ingredient editor and the cost figures, so
 * each change shows in all of them at once. An edit also keeps the draft as it was on opening, to
 * compare with on saving. After the save the caller refreshes its lists before the form closes.
 */
import { NotebookText } from "lucide-react";
import { useCallback, useMemo, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { FieldGrid } from "#app/widgets/Field";
import { FormDialog } from "#app/widgets/FormDialog";
import { LongSelectField } from "#app/widgets/SelectField";
import { TextareaField } from "#app/widgets/TextareaField";
import { NumberField, TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { moneyText } from "#core/db/money/soles";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { Recipe } from "#core/db/records/production";
import { generateUuid } from "#core/uuid";
import { IngredientEditor } from "./IngredientEditor";
import { RecipeCosts } from "./RecipeCosts";
import {
  draftOfRecipe,
  draftYield,
  newRecipeDraft,
  producedProducts,
  type RecipeDraft,
  recipeOfDraft,
  withDraftChanges,
} from "./recipeDraftRules";

interface RecipeFormModalProps {
  /** Null for a new one. */
  recipeToEdit: Recipe | null;
  products: readonly Product[];
  rawMaterials: readonly RawMaterial[];
  onSaved: () => Promise<void>;
  onClose: () => void;
}

/** What one batch takes and gives. Filled once, when it opens: the lists behind it are live. */
export function RecipeFormModal(props: RecipeFormModalProps) {
  const { recipeToEdit, products, rawMaterials, onSaved, onClose } = props;
  const { storeId } = useSession();
  // Holds the recipe from the first render, so a later prop can't switch an open form between
  // editing and creating.
  const [edited] = useState(recipeToEdit);
  // The state of the form before anybody typed. It has no setter, because saving an edit needs it
  // unchanged as the base of the comparison.
  const [opened] = useState(() => (edited ? draftOfRecipe(edited, rawMaterials) : newRecipeDraft));
  const [draft, setDraft] = useState(opened);
  // Undefined until a product is chosen, and when the chosen one leaves the list.
  const product = products.find(({ id }) => id === draft.productId);

  const save = useAction(async () => {
    const { inventory } = serviceRegistry;
    // Shared by both ways of saving. The third argument brings the identity: the stored recipe for
    // an edit, just a new id otherwise. The time is taken when the recipe is built, not when the
    // form opens.
    const recipeOf = (typed: RecipeDraft, ids: Parameters<typeof recipeOfDraft>[2]) =>
      recipeOfDraft(typed, products, ids, storeId, new Date().toISOString());
    if (edited) {
      // The callback gets the recipe as it is stored at that moment. With the opened, the typed
      // and the stored draft side by side, what was typed here can be told from what changed
      // elsewhere meanwhile. Passing the typed draft alone would lose that difference.
      await inventory.editRecipe(edited.id, (stored) =>
        recipeOf(withDraftChanges(opened, draft, draftOfRecipe(stored, rawMaterials)), stored),
      );
    } else {
      await inventory.saveRecipe(recipeOf(draft, { id: generateUuid() }));
    }
    // Reached only if the save succeeded; after a failure the form stays open with the draft.
    await onSaved();
    onClose();
  }, "Error al guardar la receta");

  const { clearError } = save;
  // Builds on the current draft and not on the rendered one, so two changes in quick succession
  // both survive. It depends on clearError alone, which is why that is taken out of save above.
  const change = useCallback(
    (changes: Partial<RecipeDraft>) => {
      setDraft((current) => ({ ...current, ...changes }));
      clearError();
    },
    [clearError],
  );
  const chooseProduct = useCallback((productId: string) => change({ productId }), [change]);
  // An edit offers all products, so that the recipe's own is found even if producedProducts would
  // leave it out; the field is locked then. The memo keeps the long list of options the same while
  // other fields are typed in.
  const productOptions = useMemo(
    () => (edited ? products : producedProducts(products)).map(productOption),
    [edited, products],
  );

  // A recipe needs at least one ingredient line before it can be submitted.
  return (
    <FormDialog
      title={edited ? "Editar Receta Tecnica (BOM)" : "Nueva Ficha Tecnica / Receta"}
      icon={NotebookText}
      submitLabel={edited ? "Actualizar Ficha Tecnica" : "Guardar Receta"}
      canSubmit={draft.lines.length > 0}
      action={save}
      onClose={onClose}
      wide
    >
      <p>Formula los insumos necesarios y calcula el costo exacto por unidad</p>
      <LongSelectField
        label="Producto Terminado *"
        placeholder="Elige un producto"
        options={productOptions}
        value={draft.productId}
        onChange={chooseProduct}
        disabled={edited !== null}
      />
      <FieldGrid>
        <NumberField
          label="Rendimiento de Hornada *"
          placeholder="Ej. 100"
          countedIn={product?.unit}
          value={draft.yieldQuantity}
          onChange={(yieldQuantity) => change({ yieldQuantity })}
        />
        <TextField
          label="Unidad de Salida"
          placeholder="unidades, moldes, piezas..."
          value={draft.yieldUnit}
          onChange={(yieldUnit) => change({ yieldUnit })}
        />
      </FieldGrid>
      <IngredientEditor
        lines={draft.lines}
        rawMaterials={rawMaterials}
        madeText={`${draftYield(draft, product)} ${draft.yieldUnit}`}
        onChange={(changeLines) => {
          // The editor's function runs on the lines of the current draft. Using the rendered lines
          // instead could drop one of two quick edits.
          setDraft((current) => ({ ...current, lines: changeLines(current.lines) }));
          clearError();
        }}
      />
      <TextareaField
        label="Instrucciones / Procedimiento de Horneado (Opcional)"
        placeholder="Tiempos de amasado, reposo en bloque, temperatura de horno y vapor..."
        rows={2}
        value={draft.instructions}
        onChange={(instructions) => change({ instructions })}
      />
      <RecipeCosts draft={draft} product={product} />
    </FormDialog>
  );
}

/**
 * The value is the id that the draft keeps; category and price in the label help to tell products
 * with similar names apart.
 */
const productOption = ({ id, name, category, price }: Product) => ({
  value: id,
  label: `${name} (${category}) - ${moneyText(price)}`,
});
