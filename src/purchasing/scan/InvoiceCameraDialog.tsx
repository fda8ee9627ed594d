import { Check, RotateCcw } from "lucide-react";
import { useEffect, useState } from "react";
import { CameraFrame, CameraHint } from "#app/scanner/CameraFrame";
import type { CameraStatus } from "#app/scanner/scanRules";
import { useCameraStream } from "#app/scanner/useCameraStream";
import { ActionButton } from "#app/widgets/ActionButton";
import { browserImageCodec } from "#catalog/photos/browserImageCodec";
import styles from "./InvoiceCameraDialog.module.css";

interface InvoiceCameraDialogProps {
  /** Gets a JPEG. */
  onCapture: (photo: Blob) => void;
  onClose: () => void;
  hint?: string | undefined;
}

const captureResolution = { width: 1920, height: 1440 };
const captureJpegQuality = 0.92;

const problems: Partial<Record<CameraStatus, string>> = {
  DENIED:
    "Zelto no tiene permiso para usar la cámara. Actívalo en los ajustes del teléfono o elige una foto de la galería.",
  UNAVAILABLE: "No se pudo abrir la cámara. Elige una foto de la galería o un archivo.",
};

/** Takes the photo of an invoice, and shows it before it is used. */
export function InvoiceCameraDialog(props: InvoiceCameraDialogProps) {
  const { onCapture, onClose } = props;
  const { hint = "Encuadra la factura completa, de frente y con buena luz" } = props;
  const camera = useCameraStream(captureResolution);
  const [photo, setPhoto] = useState<Blob | null>(null);
  const error = (!photo && problems[camera.status]) || null;

  async function takePhoto() {
    const video = camera.videoRef.current;
    if (!video?.videoWidth) return;
    const size = { width: video.videoWidth, height: video.videoHeight };
    setPhoto(await browserImageCodec.encodeJpeg(video, size, captureJpegQuality));
  }

  return (
    <CameraFrame
      title="Fotografiar la factura"
      camera={camera}
      error={error}
      showsAll
      hidesTorch={photo !== null}
      onClose={onClose}
      footer={
        error ? (
          <ActionButton label="Volver" size="lg" onClick={onClose} />
        ) : photo ? (
          <div className={styles.choice}>
            <ActionButton
              label="Repetir"
              icon={RotateCcw}
              variant="secondary"
              size="lg"
              className={styles.again}
              onClick={() => setPhoto(null)}
            />
            <ActionButton
              label="Usar esta foto"
              icon={Check}
              size="lg"
              onClick={() => onCapture(photo)}
            />
          </div>
        ) : (
          <button
            type="button"
            aria-label="Tomar la foto"
            className={styles.shutter}
            disabled={camera.status !== "READY"}
            onClick={() => void takePhoto()}
          />
        )
      }
    >
      {photo ? <TakenPhoto photo={photo} /> : <CameraHint>{hint}</CameraHint>}
    </CameraFrame>
  );
}

function TakenPhoto({ photo }: { photo: Blob }) {
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    const created = URL.createObjectURL(photo);
    setAddress(created);
    return () => URL.revokeObjectURL(created);
  }, [photo]);
  return <img src={address} alt="Foto de la factura que tomaste" className={styles.photo} />;
}
