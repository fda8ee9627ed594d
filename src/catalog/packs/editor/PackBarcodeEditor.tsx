/*
 * Shows the barcode of an item in one of two ways: a verified code as plain text with a button to
 * change it, or else a field for a code, with an open suggestion above it to confirm or discard.
 * Typing, confirming and discarding each send a change from packEditorRules through
 * actions.change. The view follows the item passed in, so a saved change shows once the item comes
 * back updated.
 */
import { CircleCheck } from "lucide-react";
import { type FormEvent, useState } from "react";
import { ActionButton, SubmitButton } from "#app/widgets/ActionButton";
import { TextField } from "#app/widgets/TextField";
import { isSuggestionOpen } from "../catalogPackRules";
import styles from "./CatalogPackEditor.module.css";
import {
  barcodeChange,
  confirmedSuggestion,
  discardedSuggestion,
  type EditedPackItem,
  sourceLabel,
} from "./packEditorRules";
import type { PackItems } from "./usePackItems";

interface PackItemPartProps {
  item: EditedPackItem;
  actions: PackItems;
}

/** The code of an item: checked, suggested, or still to be scanned. */
export function PackBarcodeEditor({ item, actions }: PackItemPartProps) {
  const { id, name, barcode, barcodeVerified } = item;
  // Opens the field for an item that is already verified. An unverified one shows the field
  // whatever this says.
  const [isChanging, setIsChanging] = useState(false);
  const [typed, setTyped] = useState("");
  // Asked of the shared actions by item id, so a save started from another part of the card can
  // make these buttons busy too.
  const isSaving = actions.isSaving(id);

  async function submit(event: FormEvent) {
    event.preventDefault();
    // Blank text ends here without a save. A truthy answer from change is a problem, and then the
    // typed code stays in the field for another try.
    if (typed.trim() === "" || (await actions.change(id, barcodeChange(typed)))) return;
    setTyped("");
    // Reached only after a save without problems. Closing the field brings back the plain view if
    // the item is now verified.
    setIsChanging(false);
  }

  if (barcodeVerified && !isChanging) {
    return (
      <div className={styles.code}>
        <CircleCheck size={18} />
        <strong>{barcode}</strong>
        <ActionButton
          label="Cambiar"
          aria-label={`Cambiar código de ${name}`}
          size="sm"
          variant="secondary"
          onClick={() => setIsChanging(true)}
        />
      </div>
    );
  }
  return (
    <>
      {isSuggestionOpen(item) && (
        <div className={styles.suggestion}>
          <p>
            {`Sugerido por ${sourceLabel(item.suggestedSource)} · coincidencia ${(item.suggestedMatch ?? "").toLowerCase()}`}
          </p>
          <strong>{item.suggestedBarcode}</strong>
          <p>{item.suggestedName}</p>
          <div className={styles.buttons}>
            <ActionButton
              label="Es el mismo"
              aria-label={`Es el mismo producto: confirmar codigo de ${name}`}
              size="sm"
              isBusy={isSaving}
              onClick={() => void actions.change(id, confirmedSuggestion(item))}
            />
            <ActionButton
              label="Descartar"
              aria-label={`Descartar codigo sugerido para ${name}`}
              size="sm"
              variant="secondary"
              isBusy={isSaving}
              onClick={() => void actions.change(id, discardedSuggestion)}
            />
          </div>
        </div>
      )}
      <form className={styles.line} onSubmit={submit}>
        <TextField
          label={`Codigo de barras de ${name}`}
          isLabelHidden
          placeholder="Escanear o escribir codigo"
          inputMode="numeric"
          value={typed}
          onChange={setTyped}
        />
        <SubmitButton
          label="Guardar"
          size="sm"
          variant="secondary"
          isBusy={isSaving}
          disabled={typed.trim() === ""}
        />
      </form>
    </>
  );
}
