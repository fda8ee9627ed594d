/*
 * Lays out a full-screen camera view: a bar with the close button and torch, the picture with the
 * caller's overlay, and a footer. The camera's state comes from the caller; this component
 * attaches its video element to `videoRef` and passes torch presses on. An error takes the place
 * of the picture and also removes the torch button.
 */
import { Flashlight, FlashlightOff, X } from "lucide-react";
import type { ReactNode } from "react";
import { IconButton } from "#app/widgets/IconButton";
import { Overlay } from "#app/widgets/Overlay";
import styles from "./CameraFrame.module.css";
import type { useCameraStream } from "./useCameraStream";

interface CameraFrameProps {
  title: string;
  /**
   * The hook runs in the caller, which can therefore read the same video element that is rendered
   * here.
   */
  camera: ReturnType<typeof useCameraStream>;
  /** Why there is no picture. */
  error: string | null;
  /** All that the camera sees is in the picture, with a frame around it. */
  showsAll?: boolean | undefined;
  /** There is nothing to light up any more. */
  hidesTorch?: boolean | undefined;
  onClose: () => void;
  /** Lies over the picture. */
  children: ReactNode;
  /**
   * Stays visible beside an error, while `children` disappear together with the video. What must
   * remain usable without a picture belongs here.
   */
  footer: ReactNode;
}

/** What the camera sees, over the whole screen. */
export function CameraFrame(props: CameraFrameProps) {
  const { title, camera, error, showsAll, hidesTorch, onClose, children, footer } = props;
  // The video element exists only while there is no error, so `videoRef` is empty while an error
  // shows. `muted` and `playsInline` matter on phones, where browsers may otherwise refuse to
  // start playback by themselves or open their own full-screen player.
  return (
    <Overlay label={title} onClose={onClose} className={styles.camera}>
      <div className={styles.layout}>
        <header className={styles.bar}>
          <IconButton icon={X} label="Cerrar la cámara" className={styles.tool} onClick={onClose} />
          <h2>{title}</h2>
          {camera.torchAvailable && !error && !hidesTorch && (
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
              className={showsAll ? styles.whole : styles.video}
              aria-label="Vista de la cámara"
              autoPlay
              muted
              playsInline
            />
            {children}
          </div>
        )}
        <footer className={styles.foot}>{footer}</footer>
      </div>
    </Overlay>
  );
}

/**
 * For use among the `children` of the frame, whose stylesheet it shares; it therefore goes away
 * with the picture when an error shows.
 */
export const CameraHint = ({ children }: { children: ReactNode }) => (
  <p className={styles.hint}>{children}</p>
);
