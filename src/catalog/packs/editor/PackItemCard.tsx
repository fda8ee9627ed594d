/*
 * Draws one pack item with its photo, barcode and SUNAT code forms, and gathers the ways to give
 * it a picture. A pasted, dropped or chosen file, a picture found online and the present photo all
 * end up in picked, which opens the crop window; only the confirmed result goes to
 * actions.setPhoto. The options dialog calls back into this card for its photo buttons. Saving
 * state and errors come from the shared actions by item id, while a failure to read the photo for
 * cropping is held by the card's own action.
 */
import { Globe } from "lucide-react";
import { type ClipboardEvent, type DragEvent, useRef, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { ActionButton } from "#app/widgets/ActionButton";
import { classNames } from "#app/widgets/classNames";
import { Loading } from "#app/widgets/Loading";
import { Notice } from "#app/widgets/Notice";
import { useAction } from "#app/widgets/useAction";
import { ImageCropModal } from "#catalog/photos/ImageCropModal";
import { openImageSearch } from "#catalog/photos/imageSearch";
import { OnlineImageSearchModal } from "#catalog/photos/OnlineImageSearchModal";
import { PictureInput } from "#catalog/photos/PictureInput";
import { moneyText } from "#core/db/money/soles";
import styles from "./CatalogPackEditor.module.css";
import { PackBarcodeEditor } from "./PackBarcodeEditor";
import { PackItemDialog } from "./PackItemDialog";
import { PackPhoto } from "./PackPhoto";
import { PackSunatCodeForm } from "./PackSunatCodeForm";
import type { EditedPackItem } from "./packEditorRules";
import type { PackItems } from "./usePackItems";

interface PackItemCardProps {
  item: EditedPackItem;
  actions: PackItems;
}

/**
 * Takes the first image and passes over other files: a PDF followed by a PNG gives the PNG, and a
 * list without images gives undefined.
 */
const pictureIn = (files: FileList): File | undefined =>
  [...files].find(({ type }) => type.startsWith("image/"));

/** One item with what is missing about it. A photo can be pasted and dropped anywhere on it. */
export function PackItemCard({ item, actions }: PackItemCardProps) {
  const { id, name, hasImage, imageSource, sunatProductCode } = item;
  const fileField = useRef<HTMLInputElement>(null);
  // The crop window is open while this holds a picture; cancelling or confirming empties it.
  const [picked, setPicked] = useState<Blob | null>(null);
  const [isOpen, setIsOpen] = useState(false);
  const [isSearching, setIsSearching] = useState(false);
  const [isUnderDrag, setIsUnderDrag] = useState(false);
  const isSaving = actions.isSaving(id);
  const error = actions.errorOf(id);
  const cropAgain = useAction(async () => {
    // An item listed without its picture has it read by id. If there is none there either, nothing
    // opens and no error shows.
    const address = item.image ?? (await serviceRegistry.catalogPack.readImage(id));
    // Fetching works on a data URL as well, and turns it into the Blob that the crop window takes.
    if (address) setPicked(await (await fetch(address)).blob());
  }, "No se pudo leer la foto para recortarla.");

  function paste(event: ClipboardEvent) {
    const picture = pictureIn(event.clipboardData.files);
    // Paste events from the dialog and the search window bubble up to the card, as they are its
    // React children, so pastes are left alone while either is open. Text pasted into the code
    // field holds no image and also goes on as usual, because the default is prevented only after
    // this check.
    if (!picture || isOpen || isSearching) return;
    event.preventDefault();
    setPicked(picture);
  }

  function drop(event: DragEvent) {
    // Prevented even when no picture was dropped, or the browser could open the file in place of
    // the app.
    event.preventDefault();
    setIsUnderDrag(false);
    const picture = pictureIn(event.dataTransfer.files);
    if (picture) setPicked(picture);
  }

  function searchOnline() {
    openImageSearch(name);
    setIsSearching(true);
  }

  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: a picture is pasted on the card that has the focus
    <article aria-label={name} tabIndex={0} className={styles.card} onPaste={paste}>
      <button
        type="button"
        className={classNames(styles.photo, isUnderDrag && styles.underDrag)}
        aria-label={`Opciones de ${name}`}
        title="Tocar para editar, o pegar con Ctrl+V / arrastrar una foto"
        onClick={() => setIsOpen(true)}
        onDragOver={(event) => {
          // Browsers allow a drop only where dragover is prevented; without this, the drop handler
          // would not run.
          event.preventDefault();
          setIsUnderDrag(true);
        }}
        onDragLeave={() => setIsUnderDrag(false)}
        onDrop={drop}
      >
        {hasImage ? <PackPhoto item={item} /> : "Tocar para editar o pegar una foto"}
        {isSaving && (
          <span className={styles.saving}>
            <Loading label="Guardando" />
          </span>
        )}
      </button>
      <PictureInput field={fileField} onPick={setPicked} />
      <ActionButton
        label="Buscar foto"
        aria-label={`Buscar foto de ${name}`}
        icon={Globe}
        size="sm"
        variant="secondary"
        isBusy={isSaving}
        onClick={searchOnline}
      />
      <div>
        <strong>{name}</strong>
        <p className={styles.detail}>
          {`${item.category} · ${moneyText(item.price)}`}
          {imageSource === "OFF" && " · foto Open Food Facts"}
        </p>
      </div>
      <PackBarcodeEditor item={item} actions={actions} />
      <PackSunatCodeForm key={sunatProductCode} item={item} actions={actions} />
      {(error ?? cropAgain.error) && <Notice variant="danger">{error ?? cropAgain.error}</Notice>}
      {isOpen && (
        <PackItemDialog
          item={item}
          actions={actions}
          onChooseFile={() => fileField.current?.click()}
          onSearchPhoto={searchOnline}
          onCropPhoto={() => void cropAgain.run()}
          onClose={() => setIsOpen(false)}
        />
      )}
      {isSearching && (
        <OnlineImageSearchModal
          productName={name}
          onClose={() => setIsSearching(false)}
          onSelectImage={async (address) => {
            // A failed download throws before the next line, so the search window stays open; it
            // closes only once the picture is at hand.
            setPicked(await (await fetch(address)).blob());
            setIsSearching(false);
          }}
        />
      )}
      {picked && (
        <ImageCropModal
          source={picked}
          onCancel={() => setPicked(null)}
          onConfirm={(picture) => {
            // The crop window closes without waiting for the save, so progress and a failure show
            // on the card itself.
            setPicked(null);
            void actions.setPhoto(id, picture);
          }}
        />
      )}
    </article>
  );
}
