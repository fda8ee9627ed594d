import { useEffect, useState } from "react";
import { CameraDialog } from "#app/scanner/CameraDialog";
import type { CameraStatus } from "#app/scanner/scanRules";
import { useCameraStream } from "#app/scanner/useCameraStream";
import { ActionButton } from "#app/widgets/ActionButton";
import styles from "./InvoiceCameraDialog.module.css";

interface InvoiceCameraDialogProps {
  hint?: string | undefined;
  onCapture: (photo: Blob) => void;
  onClose: () => void;
}

const captureJpegQuality = 0.92;

const errorTexts: Partial<Record<CameraStatus, string>> = {
  DENIED:
    "Zelto no tiene permiso para usar la cámara. Actívalo en los ajustes del teléfono o elige una foto de la galería.",
  UNAVAILABLE: "No se pudo abrir la cámara. Elige una foto de la galería o un archivo.",
};

/** Takes the photo of a paper. It is looked at before it is used. */
export function InvoiceCameraDialog({ hint, onCapture, onClose }: InvoiceCameraDialogProps) {
  const camera = useCameraStream({ width: 1920, height: 1440 });
  const [photo, setPhoto] = useState<Blob | null>(null);
  const isReady = camera.status === "READY";

  async function capture() {
    const taken = camera.videoRef.current && (await photographOf(camera.videoRef.current));
    if (taken) setPhoto(taken);
  }

  return (
    <CameraDialog
      title="Fotografiar la factura"
      camera={camera}
      error={errorTexts[camera.status] ?? null}
      hint={hint ?? "Encuadra la factura completa, de frente y con buena luz"}
      isForPaper
      photo={photo && <TakenPhoto photo={photo} />}
      onClose={onClose}
    >
      {photo ? (
        <div className={styles.choice}>
          <ActionButton
            label="Repetir"
            variant="secondary"
            size="lg"
            onClick={() => setPhoto(null)}
          />
          <ActionButton label="Usar esta foto" size="lg" onClick={() => onCapture(photo)} />
        </div>
      ) : (
        !errorTexts[camera.status] && (
          <button
            type="button"
            aria-label="Tomar la foto"
            className={styles.shutter}
            disabled={!isReady}
            onClick={capture}
          />
        )
      )}
    </CameraDialog>
  );
}

function TakenPhoto({ photo }: { photo: Blob }) {
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    const created = URL.createObjectURL(photo);
    setAddress(created);
    return () => URL.revokeObjectURL(created);
  }, [photo]);
  return <img src={address} alt="Foto de la factura que tomaste" />;
}

/** As large as the camera sends it, whatever the screen shows. */
async function photographOf(video: HTMLVideoElement): Promise<Blob | null> {
  if (video.readyState < HTMLMediaElement.HAVE_CURRENT_DATA) {
    await new Promise((resolve) => video.addEventListener("loadeddata", resolve, { once: true }));
  }
  const { videoWidth: width, videoHeight: height } = video;
  const canvas = Object.assign(document.createElement("canvas"), { width, height });
  canvas.getContext("2d")?.drawImage(video, 0, 0, width, height);
  return new Promise((resolve) => canvas.toBlob(resolve, "image/jpeg", captureJpegQuality));
}
