import { syncManager } from "#core/sync/syncManager";

/** Tells the other devices at once what was just stored here. */
export const tellOtherDevices = (): void => syncManager.requestCloudSync();

/** Learns what the other devices did until now. Waits 2 seconds at most, and not at all without a connection. */
export const lookForNews = (): Promise<void> => syncManager.lookForNews();
