import { useEffect, useEffectEvent } from "react";

type Preload = () => Promise<unknown>;

const tryAgainAfterMs = 30_000;

/**
 * Fetches code that isn't needed yet, one part after the other: it must open also when the connection is gone by then.
 * `isQuiet`: nothing that somebody waits for is still being read.
 */
export function usePreload(isQuiet: boolean, preloadsInOrder: () => readonly Preload[]): void {
  const list = useEffectEvent(preloadsInOrder);

  useEffect(() => {
    if (!isQuiet) return;
    let timer: ReturnType<typeof setTimeout>;
    let isOver = false;

    async function preloadAll(preloads: readonly Preload[]): Promise<void> {
      const missing: Preload[] = [];
      for (const preload of preloads) {
        if (isOver) return;
        if (!(await succeeds(preload))) missing.push(preload);
      }
      if (missing.length > 0) timer = setTimeout(() => void preloadAll(missing), tryAgainAfterMs);
    }

    void preloadAll(list());
    return () => {
      isOver = true;
      clearTimeout(timer);
    };
  }, [isQuiet]);
}

/** Nobody asked for the part yet, so a failure is no reason to reload the page, as it is when somebody did. */
async function succeeds(preload: Preload): Promise<boolean> {
  const keepToOurselves = (event: Event) => event.stopImmediatePropagation();
  window.addEventListener("vite:preloadError", keepToOurselves, { capture: true });
  try {
    await preload();
    return true;
  } catch {
    return false;
  } finally {
    window.removeEventListener("vite:preloadError", keepToOurselves, { capture: true });
  }
}
