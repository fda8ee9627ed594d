import type { Cents } from "#core/db/money/cents";
import {
  formatScaled,
  magnitude,
  parseDecimal,
  rescaleDecimal,
  trimDecimalZeros,
} from "#core/db/money/exactDecimal";
import { searchText } from "#core/searchText";
import { wholeToWords } from "#documents/amountInWordsRules";

/** The till must not sign this document; the service does, and knows how to write it. */
export class DeviceSigningUnsupported extends Error {
  override readonly name = "DeviceSigningUnsupported";
}

const significantDigits = 14;

/** How numbers other than amounts are written: 18, 8.5 or 0.125, with at most 14 digits that count. */
export function roundedUblNumber(text: string): string {
  const decimal = parseDecimal(text);
  const surplus = magnitude(decimal.mantissa).toString().length - significantDigits;
  if (surplus <= 0) return trimDecimalZeros(text);
  const places = Math.max(0, decimal.scale - surplus);
  return trimDecimalZeros(formatScaled(rescaleDecimal(decimal, places), places));
}

/** The same, where nothing had to be rounded: what a till signs is exact. */
export function formatUblNumber(text: string): string {
  const number = trimDecimalZeros(text);
  const digits = number.replace(".", "").replace(/^0+/, "").length;
  if (number.startsWith("-") || digits > significantDigits || number.startsWith("0.0000")) {
    throw new DeviceSigningUnsupported(`La caja no escribe este número: ${text}`);
  }
  return number;
}

/** The legend of a document's total: "SON: CIENTO UNO CON 50/100 SOLES". */
export function amountLegendWords(amount: Cents): string {
  if (!Number.isInteger(amount) || amount < 0) {
    throw new DeviceSigningUnsupported("El importe en letras no admite negativos");
  }
  const whole = Math.floor(amount / 100);
  if (whole > 999_999_999_999) {
    throw new DeviceSigningUnsupported(`Numero fuera de rango para letras: ${whole}`);
  }
  const words = searchText(wholeToWords(whole)).toUpperCase() || "CERO";
  const cents = String(amount % 100).padStart(2, "0");
  return `SON: ${words.replace(/UN$/, "UNO")} CON ${cents}/100 SOLES`;
}
