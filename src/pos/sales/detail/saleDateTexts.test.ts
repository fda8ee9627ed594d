import { expect, test } from "vitest";
import { formatLongDate, formatSaleDateTime } from "./saleDateTexts";

test.each([
  [new Date(2025, 2, 3, 0, 30), "Lunes, 03 de marzo de 2025", "03 Mar 2025 · 12:30 AM"],
  [new Date(2025, 11, 31, 12, 0), "Miércoles, 31 de diciembre de 2025", "31 Dic 2025 · 12:00 PM"],
  [new Date(2024, 4, 11, 13, 5), "Sábado, 11 de mayo de 2024", "11 May 2024 · 01:05 PM"],
])("%s in words", (date, long, short) => {
  expect([formatLongDate(date), formatSaleDateTime(date.toISOString())]).toEqual([long, short]);
});
