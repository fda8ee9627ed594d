/** A Peruvian mobile as its 9 digits, however it was typed; null when it is none. */
export function normalizeMobile(text: string): string | null {
  const digits = text.replace(/\D/g, "").replace(/^51(?=9\d{8}$)/, "");
  return /^9\d{8}$/.test(digits) ? digits : null;
}

/** Is the search this phone, or a part of it? However either of them is written: +51 987 654 321 is 987654321. */
export function matchesPhone(phone: string | undefined, search: string): boolean {
  const wanted = /^[\d\s+()-]+$/.test(search) ? digitsOf(search) : "";
  return wanted !== "" && digitsOf(phone ?? "").includes(wanted);
}

const digitsOf = (phone: string): string => normalizeMobile(phone) ?? phone.replace(/\D/g, "");
