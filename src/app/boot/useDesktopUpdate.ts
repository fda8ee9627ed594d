import { useEffect, useState } from "react";
import {
  checkForDesktopUpdate,
  type DesktopUpdate,
  installDesktopUpdate,
} from "#app/host/desktopUpdates";

const firstCheckMs = 3000;
const checkEveryMs = 6 * 60 * 60 * 1000;

/** The newer version that the desktop shell offers, and the way to install it. */
export function useDesktopUpdate() {
  const [update, setUpdate] = useState<DesktopUpdate | null>(null);
  const [isInstalling, setIsInstalling] = useState(false);
  const [error, setError] = useState<string | null>(null);

  useEffect(() => {
    let isMounted = true;
    async function check() {
      try {
        const found = await checkForDesktopUpdate();
        if (isMounted) setUpdate(found);
      } catch {
        // No connection, most of the time: the next check asks again.
      }
    }

    const first = setTimeout(check, firstCheckMs);
    const repeated = setInterval(check, checkEveryMs);
    return () => {
      isMounted = false;
      clearTimeout(first);
      clearInterval(repeated);
    };
  }, []);

  async function install() {
    setIsInstalling(true);
    setError(null);
    try {
      await installDesktopUpdate(); // the application starts again: this page doesn't come back
    } catch (cause) {
      const reason = cause instanceof Error ? cause.message : "";
      setError(reason || "No se pudo instalar la actualizacion.");
      setIsInstalling(false);
    }
  }

  return { update, isInstalling, error, install };
}
