import { expect, test } from "vitest";
import { limaDate, limaDaysBetween } from "./limaDays";

test("the day changes at midnight in Lima", () => {
  expect(limaDate("2024-03-01T03:00:00Z")).toBe("2024-02-29");
  expect(limaDate("2024-03-01T05:00:00Z")).toBe("2024-03-01");
});

test("counts calendar days, never backwards", () => {
  expect(limaDaysBetween("2024-03-01T03:00:00Z", "2024-03-02T04:59:00Z")).toBe(1);
  expect(limaDaysBetween("2024-03-05T12:00:00Z", "2024-03-01T12:00:00Z")).toBe(0);
});
