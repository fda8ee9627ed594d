/*
 * Edits the name, category, unit and price of an item, offers its photo actions and deletes it
 * after a second click. The fields live in a local form until saving sends them through
 * detailsChange to the shared actions. The photo buttons only call the props, as the card that
 * opens the dialog does that work. Saving and deleting share closeUnless, so the dialog closes on
 * success and stays open with the reason on failure.
 */
import { Crop, Globe, Trash2, Upload } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { FieldGrid } from "#app/widgets/Field";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { MoneyField, TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import styles from "./CatalogPackEditor.module.css";
import { PackPhoto } from "./PackPhoto";
import { detailsChange, type EditedPackItem, type PackItemForm } from "./packEditorRules";
import type { PackItems } from "./usePackItems";

interface PackItemDialogProps {
  item: EditedPackItem;
  actions: PackItems;
  /**
   * The card keeps the file field, the search and the crop window, and none of these three
   * callbacks closes the dialog there: it is still open once the photo is settled.
   */
  onChooseFile: () => void;
  onSearchPhoto: () => void;
  onCropPhoto: () => void;
  onClose: () => void;
}

/** What an item is called and costs, its photo, and its end. */
export function PackItemDialog(props: PackItemDialogProps) {
  const { item, actions, onClose } = props;
  const { id, name, category, unit, price, hasImage } = item;
  // Copied from the item once, when the dialog mounts, so an update to the item in the meantime,
  // such as a new photo, doesn't overwrite what was typed. The price becomes text for its field:
  // 3.5 starts as "3.5".
  const [form, setForm] = useState<PackItemForm>({ name, category, unit, price: String(price) });
  const [isAskingToDelete, setIsAskingToDelete] = useState(false);
  const isSaving = actions.isSaving(id);
  // Spreads the form of the current render, so fields that change together must go in one call.
  const change = (changes: Partial<PackItemForm>) => setForm({ ...form, ...changes });
  // The shared actions answer with a problem text or null. Throwing the text turns it into the
  // error of the useAction that is running, which keeps the dialog open; null closes it. Without
  // the throw, a refused save would look like a good one.
  const closeUnless = (problem: string | null) => {
    if (problem) throw new Error(problem);
    onClose();
  };
  // FormDialog gets this action and with it the error. The notice with errorOf stays hidden while
  // saving or deleting has an error of its own, so one failure isn't shown twice; it is left for
  // others on the same item, such as a photo that couldn't be saved.
  const save = useAction(async () =>
    closeUnless(await actions.change(id, detailsChange(form, price))),
  );
  // Its error appears inside the delete question, beside the buttons to try again or keep the
  // item.
  const remove = useAction(async () => closeUnless(await actions.remove(id)));

  return (
    <FormDialog
      title="Opciones del producto"
      formName={`Opciones de ${name}`}
      submitLabel={save.isRunning ? "Guardando..." : "Guardar cambios"}
      action={save}
      onClose={onClose}
    >
      <div className={styles.options}>
        <span className={styles.photo}>
          {hasImage ? <PackPhoto item={item} /> : "Todavía no tiene foto"}
        </span>
        <div className={styles.buttons}>
          <ActionButton
            label={hasImage ? "Cambiar foto" : "Agregar foto"}
            icon={Upload}
            size="sm"
            variant="secondary"
            isBusy={isSaving}
            onClick={props.onChooseFile}
          />
          <ActionButton
            label="Buscar foto"
            icon={Globe}
            size="sm"
            variant="secondary"
            isBusy={isSaving}
            onClick={props.onSearchPhoto}
          />
          {hasImage && (
            <ActionButton
              label="Recortar foto"
              icon={Crop}
              size="sm"
              variant="secondary"
              isBusy={isSaving}
              onClick={props.onCropPhoto}
            />
          )}
        </div>
      </div>
      {!save.error && !remove.error && actions.errorOf(id) && (
        <Notice variant="danger">{actions.errorOf(id)}</Notice>
      )}
      <TextField label="Nombre" value={form.name} onChange={(text) => change({ name: text })} />
      <FieldGrid>
        <TextField
          label="Categoria"
          value={form.category}
          onChange={(text) => change({ category: text })}
        />
        <TextField label="Unidad" value={form.unit} onChange={(text) => change({ unit: text })} />
        <MoneyField
          label="Precio S/"
          value={form.price}
          onChange={(text) => change({ price: text })}
        />
      </FieldGrid>
      {isAskingToDelete ? (
        <div className={styles.suggestion}>
          <p>Se borra del catalogo base para siempre.</p>
          {remove.error && <p role="alert">{remove.error}</p>}
          <div className={styles.buttons}>
            <ActionButton
              label="No, conservar"
              size="sm"
              variant="secondary"
              onClick={() => setIsAskingToDelete(false)}
            />
            <ActionButton
              label="Si, eliminar"
              size="sm"
              variant="danger"
              isBusy={isSaving}
              onClick={() => void remove.run()}
            />
          </div>
        </div>
      ) : (
        <div className={styles.buttons}>
          <ActionButton
            label="Eliminar producto"
            icon={Trash2}
            size="sm"
            variant="secondary"
            onClick={() => setIsAskingToDelete(true)}
          />
        </div>
      )}
    </FormDialog>
  );
}
