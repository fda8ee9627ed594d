interface StaleChunkReloadOptions {
  readonly target: EventTarget;
  readonly storage: Pick<Storage, "getItem" | "setItem">;
  /** Does the server that the page came from answer? */
  readonly isServerThere: () => Promise<boolean>;
  readonly reload: () => void;
  readonly now: () => number;
  readonly isSaleInProgress: () => boolean;
  readonly saleFinished: () => Promise<void>;
}

const storageKey = "zelto_stale_chunk_reload_at";
const minimumGapMs = 30_000; // a file that is missing for good must not reload the page in a loop

/**
 * After a new version was published, an open page asks for screen files that are gone. This reloads
 * the page then, which fetches the new version. Meanwhile the screen says that it can't load: a sale
 * in progress is finished first, and without its server the page would not come back at all.
 */
export function installStaleChunkReload(options: StaleChunkReloadOptions): void {
  const { target, storage, isServerThere, reload, now, isSaleInProgress, saleFinished } = options;
  let isWaiting = false;

  target.addEventListener("vite:preloadError", () => {
    if (!isWaiting && mayReload()) void reloadWhenPossible();
  });

  async function reloadWhenPossible(): Promise<void> {
    isWaiting = true;
    while (isSaleInProgress()) await saleFinished();
    const canComeBack = await isServerThere();
    isWaiting = false;
    if (canComeBack && mayReload() && !isSaleInProgress()) reloadNow();
  }

  function mayReload(): boolean {
    // Neither a time in the future (the clock was set back) nor a value that is no number blocks.
    const gapMs = Math.abs(now() - lastReload());
    return !(gapMs < minimumGapMs);
  }

  function lastReload(): number {
    try {
      return Number(storage.getItem(storageKey) ?? 0);
    } catch {
      return 0;
    }
  }

  function reloadNow(): void {
    try {
      storage.setItem(storageKey, String(now()));
    } catch {
      // The reload matters more than the note.
    }
    reload();
  }
}
