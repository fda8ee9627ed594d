/*
 * Shows one product with its photo and lets the user upload, search online for or remove that
 * photo. All three ways end in savePhoto, which writes the product, waits for the list to be
 * refreshed and then sets the saved notice. Uploads are compressed first. The photo on show is
 * taken from the product prop, so a change becomes visible only when the refreshed product comes
 * in from the parent.
 */
import { Check, Globe, ImageOff, Trash2, Upload } from "lucide-react";
import { useRef, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { IconButton } from "#app/widgets/IconButton";
import { Photo } from "#app/widgets/Photo";
import { useAction } from "#app/widgets/useAction";
import { useBriefly } from "#app/widgets/useBriefly";
import { compressImageFile } from "#catalog/photos/compressImage";
import { openImageSearch } from "#catalog/photos/imageSearch";
import { OnlineImageSearchModal } from "#catalog/photos/OnlineImageSearchModal";
import { PictureInput } from "#catalog/photos/PictureInput";
import { moneyText } from "#core/db/money/soles";
import type { Product } from "#core/db/records/product";
import styles from "./ProductPhotoCard.module.css";

interface ProductPhotoCardProps {
  product: Product;
  currencySymbol: string;
  /**
   * Must bring in the new product record, since the card keeps no copy of the photo.
   */
  onRefreshProducts: () => Promise<void>;
}

const savedNoticeMs = 2500;

export function ProductPhotoCard(props: ProductPhotoCardProps) {
  const { product, currencySymbol, onRefreshProducts } = props;
  const { id, name, imageUrl, category } = product;
  const { isReadOnly } = useSession();
  // Drives the "¡Foto Guardada!" overlay.
  const [isSaved, setIsSaved] = useBriefly(savedNoticeMs);
  const [isSearching, setIsSearching] = useState(false);
  // The file input that the upload button clicks on the user's behalf.
  const fileField = useRef<HTMLInputElement>(null);

  // The online search modal receives this function directly, so a failure there goes back to the
  // modal and not into the error text of this card.
  async function savePhoto(photo: string | undefined) {
    // Undefined as the photo stands for removal.
    await serviceRegistry.inventory.updateProduct(id, { imageUrl: photo }, product.tenantId);
    await onRefreshProducts();
    // Comes after the refresh, so the notice appears only when both steps succeeded. After a
    // removal it is set to false, which also clears a notice still on show from an earlier save.
    setIsSaved(photo !== undefined);
  }
  const upload = useAction(async (file: File) => {
    // The catch covers the compression alone, so the advice to try another file is not given when
    // the saving fails.
    const { dataUrl } = await compressImageFile(file, 400, 400, 0.8).catch((cause: unknown) => {
      throw new Error("No se pudo procesar la imagen. Intenta con otro archivo.", { cause });
    });
    await savePhoto(dataUrl);
  }, "No se pudo guardar la foto. Inténtalo de nuevo.");
  const remove = useAction(() => savePhoto(undefined), "No se pudo eliminar la foto.");
  // If both an upload and a removal have failed, the upload's message is the one shown.
  const error = upload.error ?? remove.error;

  function searchOnline() {
    openImageSearch(name);
    // Mounts the modal, which stays until it calls onClose; picking a picture does not close it
    // from here.
    setIsSearching(true);
  }

  // A list item, so the parent has to place it inside a list. The upload overlay takes precedence
  // over the saved notice: a second upload started while the notice is up shows "Comprimiendo
  // WebP..." at once.
  return (
    <li aria-label={name} className={styles.card}>
      <div className={styles.photo}>
        {imageUrl ? (
          <>
            <Photo source={imageUrl} />
            <span className={styles.tag}>WebP</span>
          </>
        ) : (
          <span className={styles.noPhoto}>
            <ImageOff size={24} />
            Sin imagen
            <small>Usa "En linea" para buscar</small>
          </span>
        )}
        {(upload.isRunning || isSaved) && (
          <span role="status" className={styles.overlay}>
            {upload.isRunning ? (
              "Comprimiendo WebP..."
            ) : (
              <>
                <Check size={20} />
                ¡Foto Guardada!
              </>
            )}
          </span>
        )}
      </div>
      <div className={styles.facts}>
        <span>{product.barcode || "S/C"}</span>
        <span>{moneyText(product.price, currencySymbol)}</span>
      </div>
      <strong className={styles.name}>{name}</strong>
      {category && <span className={styles.category}>{category}</span>}
      {error && (
        <p role="alert" className={styles.error}>
          {error}
        </p>
      )}
      {!isReadOnly && (
        <div className={styles.actions}>
          <PictureInput field={fileField} onPick={upload.run} />
          <ActionButton
            label={imageUrl ? "Cambiar" : "Subir"}
            icon={Upload}
            size="sm"
            variant="secondary"
            title="Subir archivo desde tu dispositivo"
            isBusy={upload.isRunning}
            onClick={() => fileField.current?.click()}
          />
          <ActionButton
            label="En linea"
            icon={Globe}
            size="sm"
            variant="secondary"
            title="Buscar foto en Google Imagenes"
            onClick={searchOnline}
          />
          {imageUrl && (
            <IconButton icon={Trash2} label="Eliminar foto" onClick={() => remove.run()} />
          )}
        </div>
      )}
      {isSearching && (
        <OnlineImageSearchModal
          productName={name}
          onClose={() => setIsSearching(false)}
          onSelectImage={savePhoto}
        />
      )}
    </li>
  );
}
