/*
 * Shows how the first download goes, from a progress store outside React that it subscribes to. It
 * renders nothing unless the download has failed, or runs while somebody waits for it or already
 * works here. A failure offers a retry; otherwise Running turns the counts into a bar and a line
 * of text.
 */
import { CloudDownload, TriangleAlert } from "lucide-react";
import { useSyncExternalStore } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { Overlay } from "#app/widgets/Overlay";
import { ProgressBar } from "#app/widgets/ProgressBar";
import {
  type DownloadProgress,
  getDownloadProgress,
  subscribeDownloadProgress,
} from "#core/sync/downloadProgress";
import { retryInitialDownload, skipDownloadVerification } from "#core/sync/firstDownload";
import styles from "./HydrationOverlay.module.css";

/**
 * The keys are the phases of DownloadProgress; a phase that isn't set yet reads as COUNTING.
 */
const phaseLines = {
  COUNTING: "Preparando la descarga...",
  DOWNLOADING: "Descargando los datos del negocio...",
  VERIFYING: "Verificando que todo llego completo...",
};

interface HydrationOverlayProps {
  /** Somebody works here, and would see half a business. */
  isInUse?: boolean;
  /**
   * Both actions default to the real download functions and can be replaced by the caller.
   */
  onRetry?: () => void;
  onSkip?: () => void;
}

/** Covers the application while a business is downloaded to this device for the first time. */
export function HydrationOverlay({
  isInUse = false,
  onRetry = retryInitialDownload,
  onSkip = () => void skipDownloadVerification(),
}: HydrationOverlayProps) {
  const progress = useSyncExternalStore(subscribeDownloadProgress, getDownloadProgress);
  // A failure is shown to anyone. A running download needs isAwaited or isInUse: with both false
  // the overlay stays away.
  const { status, error, networkError, isAwaited } = progress;
  // Whoever stands at the sign-in form goes on typing.
  if (status !== "ERROR" && !(status === "RUNNING" && (isAwaited || isInUse))) return null;

  // Going on without verification is offered only when the failure was not one of the network.
  const hasFailed = status === "ERROR";
  const Icon = hasFailed ? TriangleAlert : CloudDownload;
  return (
    // It goes by itself: there is nothing to do behind it yet.
    <Overlay labelledBy="first-download" onClose={() => {}} className={styles.overlay}>
      <div role="status" className={styles.card}>
        <Icon size={40} className={hasFailed ? styles.failed : styles.running} />
        <h2 id="first-download">Preparando este equipo</h2>
        {hasFailed ? (
          <>
            <p>{error}</p>
            <ActionButton label="Reintentar" onClick={onRetry} />
            {!networkError && (
              <ActionButton label="Continuar sin verificar" variant="secondary" onClick={onSkip} />
            )}
          </>
        ) : (
          <Running {...progress} />
        )}
      </div>
    </Overlay>
  );
}

/**
 * Gets the whole progress spread into it, and uses only the phase and the counts.
 */
function Running({ phase, done, total }: DownloadProgress) {
  // A total of 0 would divide by zero, so it gives 0 percent. 1 of 3 gives 33, and a count beyond
  // the total stays at 100.
  const percent = total === 0 ? 0 : Math.min(100, Math.round((done / total) * 100));
  return (
    <>
      <p>{phaseLines[phase ?? "COUNTING"]}</p>
      <ProgressBar label="Descarga" percent={percent} />
      <p className={styles.counter}>
        {total === 0 ? "Contando registros..." : `${done} de ${total} registros`}
      </p>
      <p className={styles.note}>
        Solo pasa la primera vez. Despues el equipo funciona sin internet.
      </p>
    </>
  );
}
