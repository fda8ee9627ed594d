import { syncManager } from "#core/sync/syncManager";

/** What was just stored goes to the other devices at once, and the lists here show it. */
export const sendThen = (reload: () => Promise<void>) => (): Promise<void> => {
  syncManager.requestCloudSync();
  return reload();
};
