import { syncManager } from "#core/sync/syncManager";

/** Learns what the other devices did until now. Waits 2 seconds at most, and not at all without a connection. */
export const lookForNews = (): Promise<void> => syncManager.lookForNews();
