import { syncManager } from "#core/sync/syncManager";

/** Learns what the other devices did until now. Waits 2 seconds or as told, and not at all without a connection. */
export const lookForNews = (patienceMs?: number): Promise<void> =>
  syncManager.lookForNews(patienceMs);
