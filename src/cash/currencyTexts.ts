import type { Currency } from "#core/db/records/sale";

export const currencyTexts: Record<Currency, { symbol: string; name: string; title: string }> = {
  PEN: { symbol: "S/", name: "Soles", title: "Efectivo en soles" },
  USD: { symbol: "$", name: "Dólares", title: "Efectivo en dólares" },
};
