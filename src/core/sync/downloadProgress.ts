/** How the first download of a business goes, for the overlay that shows it. */
export interface DownloadProgress {
  readonly status: "IDLE" | "RUNNING" | "DONE" | "ERROR";
  readonly phase: "COUNTING" | "DOWNLOADING" | "VERIFYING" | null;
  readonly done: number;
  readonly total: number;
  readonly error: string | null;
  readonly networkError: boolean;
  /** Somebody waits for it, and doesn't only type his password meanwhile. */
  readonly isAwaited: boolean;
}

export const idleProgress: DownloadProgress = {
  status: "IDLE",
  phase: null,
  done: 0,
  total: 0,
  error: null,
  networkError: false,
  isAwaited: false,
};

let current = idleProgress;
const listeners = new Set<() => void>();

export const getDownloadProgress = (): DownloadProgress => current;

export function subscribeDownloadProgress(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export function publishDownloadProgress(progress: DownloadProgress): void {
  current = progress;
  for (const listener of listeners) listener();
}
