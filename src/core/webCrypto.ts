/** The browser's cryptography. Missing on pages that came over plain http. */
export function requireWebCrypto(): SubtleCrypto {
  const { subtle } = globalThis.crypto ?? {};
  if (!subtle) throw new Error("Este equipo no tiene WebCrypto (se necesita HTTPS)");
  return subtle;
}
