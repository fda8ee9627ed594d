export type StorageProtection = "granted" | "denied" | "unsupported";

let request: Promise<StorageProtection> | undefined;

/**
 * Asks the browser, once per page load, never to clear this device's records when its disk fills up.
 * Every call answers with the same result.
 */
export function requestPersistentStorage(): Promise<StorageProtection> {
  request ??= askForPersistence();
  return request;
}

async function askForPersistence(): Promise<StorageProtection> {
  try {
    const storage = (navigator as { storage?: Partial<StorageManager> }).storage;
    if (!storage?.persist) return "unsupported";
    if (await storage.persisted?.()) return "granted";
    return (await storage.persist()) ? "granted" : "denied";
  } catch {
    return "denied";
  }
}
