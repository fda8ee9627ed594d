import { normalizeMobile } from "#core/mobileRules";

/** Is the search this phone, or a part of it? However either of them is written: +51 987 654 321 is 987654321. */
export function matchesPhone(phone: string | undefined, search: string): boolean {
  const wanted = /^[\d\s+]+$/.test(search) ? digitsOf(search) : "";
  return wanted !== "" && digitsOf(phone ?? "").includes(wanted);
}

const digitsOf = (phone: string): string => normalizeMobile(phone) ?? phone.replace(/\D/g, "");
