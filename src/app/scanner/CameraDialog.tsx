import { Flashlight, FlashlightOff, X } from "lucide-react";
import type { ReactNode } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { classNames } from "#app/widgets/classNames";
import { IconButton } from "#app/widgets/IconButton";
import { Overlay } from "#app/widgets/Overlay";
import styles from "./CameraDialog.module.css";
import type { useCameraStream } from "./useCameraStream";

interface CameraDialogProps {
  title: string;
  camera: ReturnType<typeof useCameraStream>;
  /** Why there is nothing to see. */
  error: string | null;
  hint: string;
  /** For a sheet of paper; else the frame has the form of a code. */
  isForPaper?: boolean | undefined;
  /** What was taken, in place of what the camera sees. */
  photo?: ReactNode;
  onClose: () => void;
  /** What can be done below the picture, as long as there is one. */
  children: ReactNode;
}

/** What the rear camera sees, on the whole screen. */
export function CameraDialog(props: CameraDialogProps) {
  const { title, camera, error, hint, photo, onClose } = props;
  return (
    <Overlay label={title} onClose={onClose} className={styles.camera}>
      <div className={styles.layout}>
        <header className={styles.bar}>
          <IconButton icon={X} label="Cerrar la cámara" className={styles.tool} onClick={onClose} />
          <h2>{title}</h2>
          {camera.torchAvailable && !error && !photo && (
            <IconButton
              icon={camera.torchOn ? FlashlightOff : Flashlight}
              label={camera.torchOn ? "Apagar la linterna" : "Encender la linterna"}
              aria-pressed={camera.torchOn}
              className={styles.tool}
              onClick={camera.toggleTorch}
            />
          )}
        </header>
        {error ? (
          <p role="alert" className={styles.error}>
            {error}
          </p>
        ) : (
          <div className={styles.view}>
            <video
              ref={camera.videoRef}
              className={styles.video}
              aria-label="Vista de la cámara"
              autoPlay
              muted
              playsInline
            />
            {photo ?? (
              <>
                <div className={classNames(styles.frame, props.isForPaper && styles.paper)} />
                <p className={styles.hint}>{hint}</p>
              </>
            )}
          </div>
        )}
        <footer className={styles.foot}>
          {props.children}
          {error && <ActionButton label="Volver" size="lg" onClick={onClose} />}
        </footer>
      </div>
    </Overlay>
  );
}
