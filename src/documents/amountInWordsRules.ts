/*
 * Spells an amount in Spanish capitals. numberToWords splits off the cents, wholeToWords peels off
 * millions and thousands, and the helpers below look up what is under a thousand.
 */
import { type Soles, toCentsOrZero } from "#core/db/money/cents";

/** The legend under a total: "SON: DOCE Y 50/100 SOLES". */
export function numberToWords(amount: Soles): string {
  // Rounding comes before the split, so 1.005 becomes 101 cents and reads "UN Y 01". The sign is
  // dropped.
  const cents = Math.abs(toCentsOrZero(amount));
  const words = wholeToWords(Math.floor(cents / 100)) || "CERO";
  return `SON: ${words} Y ${String(cents % 100).padStart(2, "0")}/100 SOLES`;
}

/** Nothing for 0, so that round amounts end with their last word. */
export function wholeToWords(amount: number): string {
  if (amount >= 1_000_000) {
    const millions = Math.floor(amount / 1_000_000);
    const unit = millions === 1 ? "MILLON" : "MILLONES";
    // 21,000,015 gives 21 and 15, hence "VEINTIUN MILLONES QUINCE".
    return `${wholeToWords(millions)} ${unit} ${wholeToWords(amount % 1_000_000)}`.trim();
  }
  if (amount >= 1000) {
    const thousands = Math.floor(amount / 1000);
    // One thousand is "MIL", without "UN"; trim removes the space left in front.
    const count = thousands === 1 ? "" : hundredsToWords(thousands);
    return `${count} MIL ${hundredsToWords(amount % 1000)}`.trim();
  }
  return hundredsToWords(amount);
}

const units = ["", "UN", "DOS", "TRES", "CUATRO", "CINCO", "SEIS", "SIETE", "OCHO", "NUEVE"];
const teens = [
  "DIEZ",
  "ONCE",
  "DOCE",
  "TRECE",
  "CATORCE",
  "QUINCE",
  "DIECISÉIS",
  "DIECISIETE",
  "DIECIOCHO",
  "DIECINUEVE",
];
const tens = [
  "",
  "DIEZ",
  "VEINTE",
  "TREINTA",
  "CUARENTA",
  "CINCUENTA",
  "SESENTA",
  "SETENTA",
  "OCHENTA",
  "NOVENTA",
];
const hundreds = [
  "",
  "CIENTO",
  "DOSCIENTOS",
  "TRESCIENTOS",
  "CUATROCIENTOS",
  "QUINIENTOS",
  "SEISCIENTOS",
  "SETECIENTOS",
  "OCHOCIENTOS",
  "NOVECIENTOS",
];

/**
 * Takes 0 to 999. Only an exact 100 is "CIEN"; 101 is "CIENTO UN".
 */
function hundredsToWords(amount: number): string {
  if (amount === 100) return "CIEN";
  const rest = amount % 100;
  return `${hundreds[Math.floor(amount / 100)]} ${tensToWords(Math.floor(rest / 10), rest % 10)}`.trim();
}

function tensToWords(ten: number, unit: number): string | undefined {
  if (ten === 1) return teens[unit];
  // 21 to 29 are one word; 20 itself falls through to the table.
  if (ten === 2 && unit > 0) return `VEINTI${units[unit]}`;
  return ten > 0 && unit > 0 ? `${tens[ten]} Y ${units[unit]}` : tens[ten] || units[unit];
}
