/** A Peruvian mobile as its 9 digits, however it was typed; null when it is none. */
export function normalizeMobile(text: string): string | null {
  const digits = text.replace(/\D/g, "").replace(/^51(?=9\d{8}$)/, "");
  return /^9\d{8}$/.test(digits) ? digits : null;
}
