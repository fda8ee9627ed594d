/**
 * Random bytes for secrets, tokens, nonces and salts. Fails where the platform has no secure
 * source: a guessable secret is worse than none.
 */
export function secureRandomBytes(length: number): Uint8Array<ArrayBuffer> {
  const source = globalThis.crypto as Partial<Crypto> | undefined;
  if (typeof source?.getRandomValues !== "function") {
    throw new Error(
      "Este equipo no puede crear claves seguras. Actualice el navegador y vuelva a intentar.",
    );
  }
  return source.getRandomValues(new Uint8Array(length));
}

/** A secret as text: `byteCount` random bytes in base64url without padding (32 bytes give 43 characters). */
export function secureToken(byteCount: number): string {
  return btoa(String.fromCharCode(...secureRandomBytes(byteCount)))
    .replaceAll("+", "-")
    .replaceAll("/", "_")
    .replaceAll("=", "");
}

/** The same as hexadecimal digits, two for each byte. */
export const secureHex = (byteCount: number): string => toHex(secureRandomBytes(byteCount));

export const toHex = (bytes: Uint8Array): string =>
  Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
