// Large figures to read at a glance, as Peru writes them.

/** 12345.6 as 12,345.60 */
export const { format: groupedAmount } = new Intl.NumberFormat("es-PE", {
  minimumFractionDigits: 2,
  maximumFractionDigits: 2,
});

/** 12345.6 as S/ 12,345.60, -5 as -S/ 5.00 */
export const groupedMoney = (amount: number, symbol = "S/ "): string =>
  `${amount < 0 ? "-" : ""}${symbol}${groupedAmount(Math.abs(amount))}`;

/** 12345.6 as 12,345.6 */
export const { format: groupedQuantity } = new Intl.NumberFormat("es-PE");
