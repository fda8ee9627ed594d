/*
 * Shows a product's photo, or two tiles for getting one, and leads device files and the stored
 * photo through the same crop window. Whatever is put into picked opens that window; its result
 * goes to the parent through onImageBlob, and the parent's new imageUrl brings it back as the
 * assigned photo. The web search runs outside this path: it opens the search and tells the parent.
 * Only the picture waiting to be cropped is held here.
 */
import { Crop, Globe, Trash2, Upload } from "lucide-react";
import { useRef, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { ActionButton } from "#app/widgets/ActionButton";
import { FieldHeading } from "#app/widgets/Field";
import { Loading } from "#app/widgets/Loading";
import { Notice } from "#app/widgets/Notice";
import { Photo } from "#app/widgets/Photo";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { useAction } from "#app/widgets/useAction";
import { ImageCropModal } from "./ImageCropModal";
import { openImageSearch } from "./imageSearch";
import { PictureInput } from "./PictureInput";
import styles from "./ProductPhotoSection.module.css";

interface ProductPhotoSectionProps {
  /** A data URL, the name of a stored photo, or empty. */
  imageUrl: string;
  /** Known while the photo is new. */
  imageSizeKb: number | undefined;
  /**
   * Blocks choosing another file while the parent works on the last one: the upload button turns
   * busy, and the tile shows a loading text instead.
   */
  isCompressing: boolean;
  /**
   * Used only as the search term for the web; the photo's texts don't mention it.
   */
  productName: string;
  /** Gets what was picked and cropped. */
  onImageBlob: (picture: Blob) => void;
  /**
   * Called straight from the button, with no question in between; asking first would be up to the
   * parent.
   */
  onRemoveImage: () => void;
  onOpenOnlineSearch: () => void;
}

/** The photo of a product: from a file or from the web, cropped before it is kept. */
export function ProductPhotoSection(props: ProductPhotoSectionProps) {
  const { imageUrl, imageSizeKb, isCompressing, productName, onImageBlob } = props;
  // Being set is what mounts the crop window, and null takes it away. Each opening therefore
  // starts with a fresh crop.
  const [picked, setPicked] = useState<Blob | null>(null);
  // The file input is hidden, so the visible buttons open it through this ref.
  const fileField = useRef<HTMLInputElement>(null);
  const cropAgain = useAction(async () => {
    // imageUrl may be just the name of a stored photo, which the page can't fetch by itself.
    // readPhoto answers with something that fetch can load, and the crop window needs the bytes as
    // a Blob.
    const photo = await fetch(await serviceRegistry.inventory.readPhoto(imageUrl));
    // From here it goes the same way as a newly chosen file. The assigned photo stays untouched
    // until the crop is confirmed, so cancelling loses nothing.
    setPicked(await photo.blob());
  }, "No se pudo leer la foto para recortarla.");

  const chooseFile = () => fileField.current?.click();

  function searchOnline() {
    // A blank name would search for nothing: "  " is trimmed to an empty text and "producto" takes
    // its place.
    openImageSearch(productName.trim() || "producto");
    props.onOpenOnlineSearch();
  }

  return (
    <section aria-label="Foto del Producto" className={styles.section}>
      <FieldHeading title="Foto del Producto">
        {imageUrl && (
          <StatusBadge variant="success">
            {imageSizeKb === undefined ? "WebP Optimizado" : `${imageSizeKb} KB · WebP`}
          </StatusBadge>
        )}
      </FieldHeading>
      <PictureInput field={fileField} onPick={setPicked} />
      {imageUrl ? (
        <div className={styles.assigned}>
          <figure className={styles.preview}>
            <Photo source={imageUrl} alt="Vista previa" />
            <figcaption>WebP</figcaption>
          </figure>
          <div>
            <strong>Foto asignada</strong>
            <p className={styles.detail}>
              {imageSizeKb === undefined
                ? "Carga instantánea a 0ms en Punto de Venta"
                : `Peso optimizado: ${imageSizeKb} KB`}
            </p>
          </div>
          <div className={styles.actions}>
            <ActionButton
              label="Subir archivo"
              icon={Upload}
              size="sm"
              variant="secondary"
              onClick={chooseFile}
              isBusy={isCompressing}
            />
            <ActionButton
              label="Buscar en línea"
              icon={Globe}
              size="sm"
              variant="secondary"
              onClick={searchOnline}
            />
            <ActionButton
              label="Recortar"
              icon={Crop}
              size="sm"
              variant="secondary"
              onClick={() => cropAgain.run()}
              isBusy={cropAgain.isRunning}
            />
            <ActionButton
              label="Quitar"
              icon={Trash2}
              size="sm"
              variant="secondary"
              onClick={props.onRemoveImage}
            />
          </div>
        </div>
      ) : (
        <div className={styles.tiles}>
          <button
            type="button"
            className={styles.tile}
            onClick={chooseFile}
            disabled={isCompressing}
          >
            {isCompressing ? (
              <Loading label="Comprimiendo..." />
            ) : (
              <>
                <Upload size={24} />
                <strong>Subir archivo</strong>
                <span className={styles.detail}>Desde tu dispositivo</span>
              </>
            )}
          </button>
          <button type="button" className={styles.tile} onClick={searchOnline}>
            <Globe size={24} />
            <strong>Buscar en línea</strong>
            <span className={styles.detail}>Google Imágenes</span>
          </button>
        </div>
      )}
      {cropAgain.error && <Notice variant="danger">{cropAgain.error}</Notice>}
      {picked && (
        <ImageCropModal
          source={picked}
          onCancel={() => setPicked(null)}
          onConfirm={(picture) => {
            // The window closes without waiting for the parent, whose work shows through
            // isCompressing. The picture is the cut one or, when taken whole, the very Blob that
            // was picked.
            setPicked(null);
            onImageBlob(picture);
          }}
        />
      )}
    </section>
  );
}
