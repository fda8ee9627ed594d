// Large figures to read at a glance, as Peru writes them.

/** 12345.6 as 12,345.60 */
export const { format: groupedAmount } = new Intl.NumberFormat("es-PE", {
  minimumFractionDigits: 2,
  maximumFractionDigits: 2,
});

/** 12345.6 as 12,345.6 */
export const { format: groupedQuantity } = new Intl.NumberFormat("es-PE");
