/** An e-mail address as it is stored, sent and compared, however it was typed. */
export const normalizeEmail = (address: string | null | undefined): string =>
  (address ?? "").trim().toLowerCase();

export function isEmail(typed: string | undefined): boolean {
  const address = normalizeEmail(typed);
  return address.length <= 254 && /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(address);
}
