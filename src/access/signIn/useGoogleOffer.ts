import { useEffect, useState } from "react";
import { isNativeShell } from "#app/host/nativeHost";
import { backendClient } from "#core/device/backendClient";

let isOffered = false;

/** Can people sign in with Google? Some backends don't have it, and its page can't be left again in a native shell. */
export function useGoogleOffer(): boolean {
  const [isShown, setIsShown] = useState(isOffered);

  useEffect(() => {
    if (isShown || isNativeShell()) return;
    const over = new AbortController();
    async function ask() {
      isOffered = await backendClient.offersGoogle();
      if (!over.signal.aborted) setIsShown(isOffered);
    }
    void ask();
    window.addEventListener("online", () => void ask(), over);
    return () => over.abort();
  }, [isShown]);

  return isShown;
}
