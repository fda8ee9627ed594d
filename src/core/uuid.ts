/** A new record id: a random UUID, version 4, in lowercase. Never use it for a secret. */
export function generateUuid(): string {
  return platformUuid() ?? secureUuid() ?? pseudoRandomUuid();
}

/**
 * Web views on an address without HTTPS offer no `crypto.randomUUID`. This puts `generateUuid` in
 * its place, so that packages that call it directly work there too.
 */
export function installUuidFallback(page: object): void {
  try {
    const target = page as { crypto?: Partial<Crypto> };
    if (!target.crypto) define(target, "crypto", {});
    if (target.crypto && typeof target.crypto.randomUUID !== "function") {
      define(target.crypto, "randomUUID", generateUuid);
    }
  } catch {
    // A sealed object: ids still come from generateUuid itself.
  }
}

function define(target: object, name: string, value: unknown): void {
  Object.defineProperty(target, name, { value, writable: true, configurable: true });
}

function platformUuid(): string | null {
  try {
    const isFallback = globalThis.crypto.randomUUID === generateUuid;
    return isFallback ? null : globalThis.crypto.randomUUID();
  } catch {
    return null;
  }
}

function secureUuid(): string | null {
  try {
    const bytes = globalThis.crypto.getRandomValues(new Uint8Array(16));
    const digits = Array.from(bytes, (byte, index) => {
      if (index === 6) return (byte & 0x0f) | 0x40;
      if (index === 8) return (byte & 0x3f) | 0x80;
      return byte;
    })
      .map((byte) => byte.toString(16).padStart(2, "0"))
      .join("");
    return digits.replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, "$1-$2-$3-$4-$5");
  } catch {
    return null;
  }
}

function pseudoRandomUuid(): string {
  return "xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx".replace(/[xy]/g, (place) => {
    const digit = Math.floor(Math.random() * 16);
    return (place === "x" ? digit : (digit & 3) | 8).toString(16);
  });
}
