// Texts kept in the browser's storage. Where it is blocked or full the application goes on without.

export type StorageArea = "localStorage" | "sessionStorage";

export function readStored(area: StorageArea, key: string): string | null {
  try {
    return globalThis[area].getItem(key);
  } catch {
    return null;
  }
}

export function writeStored(area: StorageArea, key: string, value: string): void {
  try {
    globalThis[area].setItem(key, value);
  } catch {
    // What it was about lasts until the page is closed.
  }
}

export function removeStored(area: StorageArea, key: string): void {
  try {
    globalThis[area].removeItem(key);
  } catch {
    // As above.
  }
}

/** The stored value as it was, or null when there is none that reads as JSON. */
export function readStoredJson(key: string): unknown {
  try {
    return JSON.parse(readStored("localStorage", key) ?? "null");
  } catch {
    return null;
  }
}
