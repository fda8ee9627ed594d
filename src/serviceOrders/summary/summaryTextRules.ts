/*
 * Words the summary's averages and delivery counts in Spanish.
 */
import { formatFixed } from "#core/db/money/numbers";

/** "2.3 días" */
export function averageDaysText(days: number | null): string {
  // Null means that nothing was delivered, unlike 0, which reads as less than a day.
  if (days === null) return "Sin entregas";
  return days < 1 ? "Menos de 1 día" : `${formatFixed(days, 1)} días`;
}

/**
 * Only 1 is singular, so 0 gives "0 entregas".
 */
export const deliveriesText = (count: number): string =>
  `${count} ${count === 1 ? "entrega" : "entregas"}`;
