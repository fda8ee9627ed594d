/*
 * Checks direct printing where no native host is present: the questions get empty answers and an
 * order gets a failed result, not an exception.
 */
import { expect, test } from "vitest";
import { parseDirectPrinterConfig } from "./directPrinterConfig";
import { isDirectPrintAvailable, listDirectPrinters, openCashDrawer } from "./directPrinting";

test("a plain browser has no printer of its own, and says so instead of asking anybody", async () => {
  const config = parseDirectPrinterConfig({ printerId: "usb-1" });
  if (!config) throw new Error("The settings can't be read.");
  expect(isDirectPrintAvailable()).toBe(false);
  expect(await listDirectPrinters()).toEqual([]);
  // Zero attempts, because the order is turned down before it reaches the queue.
  expect(await openCashDrawer(config)).toEqual({
    status: "failed",
    attempts: 0,
    error: "Impresion directa no disponible",
  });
});
