/*
 * Lists the Windows and Android apps with a download link or a badge saying there is none. The
 * Windows installer is asked of the server once the card is mounted, while the Android link comes
 * from the build settings; appDownloadRows turns both into rows, ordered for this browser.
 */
import { useEffect, useState } from "react";
import { isNativeShell, resolveAppUrl } from "#app/host/nativeHost";
import { SectionCard } from "#app/widgets/SectionCard";
import { StatusBadge } from "#app/widgets/StatusBadge";
import styles from "./AppDownloadCard.module.css";
import { appDownloadRows, type Installer, isWebAddress, parseInstaller } from "./appDownloadRules";

const storeSetting: string = import.meta.env.VITE_ANDROID_STORE_URL ?? "";
/**
 * A setting that is missing or is no http(s) address becomes null, and the Android row then shows
 * "No disponible".
 */
const androidStoreUrl = isWebAddress(storeSetting) ? storeSetting : null;

/** The programs for the registers, offered where Zelto runs in a browser. */
export const AppDownloadCard = () => !isNativeShell() && <Downloads />;

/**
 * A component of its own, so that inside the native shell it is never mounted and no request is
 * sent.
 */
function Downloads() {
  // Null while waiting, after a failure and when the release has no usable installer; the row
  // looks the same in all three.
  const [installer, setInstaller] = useState<Installer | null>(null);
  useEffect(() => {
    const closed = new AbortController();
    fetch(resolveAppUrl("/api/desktop/latest"), { signal: closed.signal })
      .then(async (response) =>
        setInstaller(response.ok ? parseInstaller(await response.json()) : null),
      )
      .catch(() => {}); // offline there is nothing to download
    // Unmounting cancels the request; the rejection this causes ends in the empty catch above.
    return () => closed.abort();
  }, []);

  return (
    <SectionCard title="Descargar la app">
      <p>
        Instale la app en las cajas para vender con o sin internet. Esta pagina web sigue disponible
        para supervisar el negocio.
      </p>
      <ul>
        {appDownloadRows(installer, androidStoreUrl, navigator.userAgent).map(
          ({ label, note, href }) => (
            <li key={label} className={styles.row}>
              <div>
                <strong>{label}</strong>
                <p className={styles.note}>{note}</p>
              </div>
              {href ? (
                <a href={href} target="_blank" rel="noreferrer" className={styles.link}>
                  Descargar
                </a>
              ) : (
                <StatusBadge dot={false}>No disponible</StatusBadge>
              )}
            </li>
          ),
        )}
      </ul>
    </SectionCard>
  );
}
