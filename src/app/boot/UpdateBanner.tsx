/*
 * Shows nothing without an update, a small reminder button once the offered version was hidden,
 * and the full banner otherwise. The install button starts the installation only when neither a
 * sale nor a shift blocks it; otherwise it reveals the reason.
 */
import { Download } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import styles from "./UpdateBanner.module.css";
import { useDesktopUpdate } from "./useDesktopUpdate";

interface UpdateBannerProps {
  hasOpenShift: boolean;
  hasActiveSale: boolean;
}

/** Offers the desktop shell's newer version. Installing closes the application, so never during a sale or shift. */
export function UpdateBanner({ hasOpenShift, hasActiveSale }: UpdateBannerProps) {
  const { update, isInstalling, error, install } = useDesktopUpdate();
  // Keeps the version instead of a yes or no, so a later one shows the full banner again: with
  // "1.2.0" hidden, "1.3.0" doesn't match.
  const [hiddenVersion, setHiddenVersion] = useState<string | null>(null);
  // Shows nothing by itself: the notice also needs a current block, so it goes away once sale and
  // shift are over.
  const [hasTriedBlocked, setHasTriedBlocked] = useState(false);
  // Must stay below the hooks, which React needs in the same order at every render.
  if (!update) return null;

  const { version } = update;
  if (hiddenVersion === version) {
    return (
      <button
        type="button"
        className={styles.reminder}
        aria-label={`Ver la actualización ${version}`}
        title={`Actualización ${version} disponible`}
        onClick={() => setHiddenVersion(null)}
      >
        <Download size={20} />
      </button>
    );
  }

  // Worked out anew at each render, so a press on install goes by the latest props.
  const block = installBlock(hasActiveSale, hasOpenShift);
  return (
    <div role="status" className={styles.banner}>
      <p>
        <strong>Versión {version} disponible.</strong> La aplicación se cierra y vuelve a abrir
        sola; las ventas guardadas se conservan.
      </p>
      {block && hasTriedBlocked && <Notice variant="danger">{block}</Notice>}
      {error && <Notice variant="danger">{error}</Notice>}
      <div className={styles.actions}>
        {!isInstalling && (
          <ActionButton
            label="Ocultar"
            variant="secondary"
            size="sm"
            onClick={() => {
              setHiddenVersion(version);
              // Without this, the banner would come back with the old notice before anybody
              // pressed install again.
              setHasTriedBlocked(false);
            }}
          />
        )}
        <ActionButton
          label={isInstalling ? "Instalando..." : "Instalar y reiniciar"}
          size="sm"
          disabled={isInstalling}
          onClick={() => (block ? setHasTriedBlocked(true) : void install())}
        />
      </div>
    </div>
  );
}

/**
 * The sale is named first when both block; once it ends, the message changes to the shift. Null
 * means that installing may start.
 */
function installBlock(hasActiveSale: boolean, hasOpenShift: boolean): string | null {
  if (hasActiveSale) {
    return "Todavía no se puede instalar: hay una venta en curso. Termínala o cancélala y vuelve a pulsar Instalar.";
  }
  if (hasOpenShift) {
    return "Todavía no se puede instalar: la caja está abierta. Cierra el turno de caja y vuelve a pulsar Instalar.";
  }
  return null;
}
