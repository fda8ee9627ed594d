/*
 * Takes a product photo that was copied elsewhere, either as the picture itself or as its address.
 * A paste anywhere in the window is sorted first: a picture goes to loadFile, an address to
 * loadLink, and both leave a compressed preview in the same state. Nothing reaches the caller
 * until the preview is assigned, and the window closes only after that has succeeded. The three
 * actions share one busy state and one place for errors.
 */
import { Globe } from "lucide-react";
import { type ClipboardEvent, useId, useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { Loading } from "#app/widgets/Loading";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { type CompressedImage, compressImageFile, compressImageUrl } from "./compressImage";
import { openImageSearch } from "./imageSearch";
import styles from "./OnlineImageSearchModal.module.css";
import { pictureAddressIn } from "./pastedPictureRules";

interface OnlineImageSearchModalProps {
  productName: string;
  onClose: () => void;
  /**
   * Awaited before the window closes, so a rejection keeps it open with the preview still there.
   */
  onSelectImage: (dataUrl: string, sizeKb: number) => Promise<void>;
}

/**
 * Used for addresses and pasted files alike, so both ways give comparable pictures in a box of 400
 * by 400.
 */
const quality = 0.85;

/** Takes a photo from the web: somebody finds it in another window, copies it and pastes it here. */
export function OnlineImageSearchModal(props: OnlineImageSearchModalProps) {
  const { productName, onClose, onSelectImage } = props;
  const id = useId();
  // The name only seeds the field; a later change of the prop doesn't overwrite what was typed.
  const [term, setTerm] = useState(productName.trim());
  const [link, setLink] = useState("");
  const [picture, setPicture] = useState<CompressedImage | null>(null);

  // Two actions: whoever waits for a slow address can paste the picture itself meanwhile.
  const loadLink = useAction(async (address: string) => {
    // Goes through all the actions, so a failed link doesn't stay on the screen after a picture
    // was pasted successfully.
    clearErrors();
    // failWith throws again, so on failure setPicture isn't reached and an earlier preview
    // remains.
    setPicture(await compressImageUrl(address, 400, 400, quality).catch(failWith(linkFailure)));
  });
  const loadFile = useAction(async (file: File) => {
    clearErrors();
    setPicture(await compressImageFile(file, 400, 400, quality).catch(failWith(fileFailure)));
  });
  const assign = useAction(async () => {
    // The button exists only beside a preview; this check also narrows the type for the lines
    // below.
    if (!picture) return;
    // Saving comes before closing: if it fails, onClose is skipped and the same picture can be
    // assigned again.
    await onSelectImage(picture.dataUrl, picture.sizeKb);
    onClose();
  }, "Error al guardar la imagen en la base de datos.");
  const actions = [loadLink, loadFile, assign];
  const isBusy = actions.some(({ isRunning }) => isRunning);
  // The first error in the order link, file, assign is shown; no more than one appears at a time.
  const error = actions.map((action) => action.error).find(Boolean);

  function clearErrors() {
    for (const action of actions) action.clearError();
  }

  // Serves typing as well as pasting. As soon as the text reads as a picture address it is loaded,
  // without pressing the button; any other text just stays in the field, where the button can
  // still try it.
  function changeLink(text: string) {
    setLink(text);
    const address = pictureAddressIn(text);
    if (address) loadLink.run(address);
  }

  // Listens on the wrapper, so a paste into one of the text fields bubbles up to it as well.
  function paste(event: ClipboardEvent) {
    const { items } = event.clipboardData;
    // A copied picture often comes with text or HTML beside it, so all entries are searched for
    // the first image. It is undefined when there is none.
    const file = [...items].find(({ type }) => type.startsWith("image/"))?.getAsFile();
    const text = event.clipboardData.getData("text/plain");
    if (!file && !pictureAddressIn(text)) return; // any other text belongs to the field it was pasted into
    // Stops the browser from also inserting the text into the focused field, since changeLink sets
    // the link itself.
    event.preventDefault();
    // The picture wins over an address copied with it: it is already here and needs no download.
    if (file) loadFile.run(file);
    else changeLink(text.trim());
  }

  return (
    <div className={styles.listener} onPaste={paste}>
      <ModalShell
        id={id}
        title="Buscar Imagen en Google"
        icon={Globe}
        onClose={onClose}
        isBusy={isBusy}
        ignoresClicksBeside
        footer={
          <>
            <p className={styles.note}>
              La foto se guardara en WebP local a 0ms en tu Punto de Venta.
            </p>
            <ActionButton label="Cerrar" variant="secondary" onClick={onClose} isBusy={isBusy} />
          </>
        }
      >
        <div className={styles.content}>
          <p>
            Para el producto: <strong>{productName || "Producto"}</strong>
          </p>
          <section className={styles.step}>
            <h3>
              <span className={styles.number}>1</span> Buscar en Google Imagenes
            </h3>
            <div className={styles.row}>
              <TextField
                label="Buscar en Google Imagenes"
                isLabelHidden
                placeholder="Nombre del producto a buscar en Google..."
                value={term}
                onChange={setTerm}
              />
              <ActionButton
                label="Abrir Google"
                variant="secondary"
                onClick={() => openImageSearch(term)}
              />
            </div>
          </section>
          <section className={styles.step}>
            <h3>
              <span className={styles.number}>2</span> Copiar y Pegar la Foto Aqui
            </h3>
            <p>
              Opcion A: En Google, clic derecho en la foto &gt; "<strong>Copiar imagen</strong>" y
              presiona <strong>Ctrl + V</strong> aqui.
            </p>
            <p>
              Opcion B: Clic derecho en la foto &gt; "<strong>Copiar direccion de imagen</strong>" y
              pega el enlace abajo.
            </p>
            <div className={styles.row}>
              <TextField
                label="Enlace de la imagen"
                isLabelHidden
                type="url"
                placeholder="Pega el enlace de la imagen aqui (Ctrl + V)..."
                value={link}
                onChange={changeLink}
                disabled={isBusy}
              />
              <ActionButton
                label="Cargar"
                variant="secondary"
                onClick={() => loadLink.run(link.trim())}
                disabled={!link.trim()}
                isBusy={isBusy}
              />
            </div>
          </section>
          {error && <Notice variant="danger">{error}</Notice>}
          <div className={styles.result}>
            {isBusy ? (
              <>
                <Loading label="Procesando y optimizando imagen a WebP..." />
                <p className={styles.note}>
                  Reduciendo a menos de 35KB para carga ultra rapida a 0ms
                </p>
              </>
            ) : picture ? (
              <>
                <p>
                  <strong>Imagen lista para asignar</strong>{" "}
                  {picture.sizeKb > 0 && (
                    <StatusBadge variant="success">WebP: {picture.sizeKb} KB</StatusBadge>
                  )}
                </p>
                <img src={picture.dataUrl} alt="Vista previa de Google" />
                <ActionButton label="Asignar esta Foto al Producto" onClick={() => assign.run()} />
              </>
            ) : (
              <>
                <strong>Aun no has pegado ninguna imagen</strong>
                <p className={styles.note}>
                  Abre Google con el boton superior, copia la foto que mas te guste y pulsa{" "}
                  <strong>Ctrl + V</strong> aqui.
                </p>
              </>
            )}
          </div>
        </div>
      </ModalShell>
    </div>
  );
}

/**
 * These constants stand below the component but are read only when an action runs, after the
 * module has been evaluated.
 */
const linkFailure =
  'No se pudo cargar la imagen desde ese enlace. Asegurate de hacer clic derecho en Google y elegir "Copiar direccion de imagen", o usa "Copiar imagen" y presiona Ctrl + V.';
const fileFailure = "No se pudo procesar la imagen pegada.";

/**
 * Builds a handler for catch: the technical cause goes to the console and stays attached, while
 * the new error carries words that a user can act on.
 */
const failWith = (message: string) => (cause: unknown) => {
  console.error("Error al procesar URL:", cause);
  throw new Error(message, { cause });
};
