/*
 * Lets somebody cut a photo to a chosen shape by dragging and zooming it behind a frame, or use it
 * as it is. The modal owns the shape and the crop; the frame loads the picture, reports its size
 * once and then only sends the positions it is dragged to. The crop rules compute every new state,
 * and renderCrop makes the final picture from the source and that state. Until the size is known
 * there is no crop, so dragging, zooming and cutting stay off.
 */
import { Crop as CropIcon } from "lucide-react";
import { type PointerEvent, useEffect, useId, useRef, useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { MobileSegmented } from "#app/widgets/MobileSegmented";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import { useAction } from "#app/widgets/useAction";
import {
  type Crop,
  type CropShape,
  cropFrames,
  cropShapes,
  maxCropZoom,
  minCropZoom,
  moveCrop,
  shownPicture,
  startCrop,
  zoomCrop,
} from "./cropRules";
import styles from "./ImageCropModal.module.css";
import { renderCrop } from "./renderCrop";

interface ImageCropModalProps {
  source: Blob;
  onCancel: () => void;
  /** Gets the cut picture, or the source itself. */
  onConfirm: (picture: Blob) => void;
}

/** Cuts a photo to one of three forms, or takes it whole. */
export function ImageCropModal({ source, onCancel, onConfirm }: ImageCropModalProps) {
  const id = useId();
  const [shape, setShape] = useState<CropShape>("HORIZONTAL");
  const [crop, setCrop] = useState<Crop | null>(null); // none until the picture could be read
  const [isUnreadable, setIsUnreadable] = useState(false);
  const cut = useAction(async () => {
    // The source is cut only on confirmation; moving and zooming change numbers alone. If
    // rendering fails, onConfirm isn't called and the modal stays as it was.
    if (crop) onConfirm(await renderCrop(source, crop));
  }, "No se pudo recortar la foto.");

  // Starts over from the picture's size, so the earlier position and zoom are not carried into the
  // new shape. Before the picture is read the crop stays null, and onRead later uses the shape
  // chosen by then.
  function chooseShape(chosen: CropShape) {
    setShape(chosen);
    setCrop((current) => current && startCrop(current.picture, chosen));
  }

  return (
    <ModalShell
      id={id}
      title="Recortar foto"
      icon={CropIcon}
      onClose={onCancel}
      ignoresClicksBeside
      footer={
        <>
          {cut.error && <Notice variant="danger">{cut.error}</Notice>}
          {isUnreadable && (
            <Notice variant="danger">
              No se pudo leer la foto para recortarla. Prueba con otra en JPG o PNG.
            </Notice>
          )}
          <ActionButton
            label="Usar completa"
            variant="secondary"
            onClick={() => onConfirm(source)}
            isBusy={cut.isRunning}
          />
          <ActionButton
            label="Usar recorte"
            onClick={() => cut.run()}
            disabled={!crop}
            isBusy={cut.isRunning}
          />
        </>
      }
    >
      <div className={styles.content}>
        <MobileSegmented
          label="Forma de la foto"
          options={cropShapes.map((option) => ({ value: option.shape, label: option.label }))}
          value={shape}
          onChange={chooseShape}
        />
        <CropFrame
          source={source}
          shape={shape}
          crop={crop}
          onRead={(picture) => setCrop(startCrop(picture, shape))}
          onUnreadable={() => setIsUnreadable(true)}
          onMove={(x, y) => setCrop((current) => current && moveCrop(current, x, y))}
        />
        <label className={styles.zoom}>
          Zoom
          <input
            type="range"
            min={crop ? minCropZoom(crop) : 1}
            max={maxCropZoom}
            step="any"
            value={crop?.zoom ?? 1}
            disabled={!crop}
            onChange={(event) => {
              // Read before the state update, whose function may run later than this event.
              const zoom = event.target.valueAsNumber;
              setCrop((current) => current && zoomCrop(current, zoom));
            }}
          />
        </label>
      </div>
    </ModalShell>
  );
}

interface CropFrameProps {
  source: Blob;
  shape: CropShape;
  crop: Crop | null;
  onRead: (picture: Crop["picture"]) => void;
  /** This browser doesn't know the format, as that of an iPhone's photos. */
  onUnreadable: () => void;
  /**
   * Gets the place where the picture should go, not the distance it moved.
   */
  onMove: (x: number, y: number) => void;
}

/** The picture behind the frame, moved by mouse or finger. */
function CropFrame(props: CropFrameProps) {
  const { source, shape, crop, onRead, onUnreadable, onMove } = props;
  // Undefined in the first render, as the address is made in an effect; the image element appears
  // only afterwards.
  const address = useObjectAddress(source);
  // The picture's position minus the pointer's at the moment of the grab, or null when nothing is
  // held. A ref is enough, since nothing drawn depends on it.
  const grip = useRef<{ readonly x: number; readonly y: number } | null>(null);
  // Without a crop the image is still mounted, only hidden: its load event supplies the size from
  // which the first crop is made.
  const shown = crop && shownPicture(crop);

  function grab(event: PointerEvent) {
    if (!crop) return;
    // Moves and the release keep coming to the frame even when the pointer leaves it; otherwise a
    // drag that ended outside would never let go.
    event.currentTarget.setPointerCapture(event.pointerId);
    // Example: with the picture at x = -30 and the pointer at 200, the grip is -230. When the
    // pointer reaches 215, drag asks for -230 + 215 = -15, so the picture follows by the same 15
    // pixels without a jump at the start.
    grip.current = { x: crop.x - event.clientX, y: crop.y - event.clientY };
  }

  function drag({ clientX, clientY }: PointerEvent) {
    // Pointer moves also arrive when nothing is pressed; without a grip they are ignored.
    if (grip.current) onMove(grip.current.x + clientX, grip.current.y + clientY);
  }

  function release() {
    grip.current = null;
  }

  return (
    <div
      className={styles.frame}
      style={cropFrames[shape]}
      onPointerDown={grab}
      onPointerMove={drag}
      onPointerUp={release}
      onPointerCancel={release}
    >
      {address && (
        <img
          src={address}
          alt="Foto a recortar"
          draggable={false}
          onLoad={({ currentTarget: { naturalWidth: width, naturalHeight: height } }) =>
            onRead({ width, height })
          }
          onError={onUnreadable}
          style={
            shown
              ? { left: shown.x, top: shown.y, width: shown.width, height: shown.height }
              : { visibility: "hidden" }
          }
        />
      )}
    </div>
  );
}

/** An address under which the page can show a file, for as long as it does. */
function useObjectAddress(source: Blob): string | undefined {
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    const created = URL.createObjectURL(source);
    setAddress(created);
    // An object address keeps its file in memory until it is revoked, so this runs for another
    // source and on unmount.
    return () => URL.revokeObjectURL(created);
  }, [source]);
  return address;
}
