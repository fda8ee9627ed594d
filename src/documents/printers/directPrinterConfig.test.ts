/*
 * Checks that stored settings of any shape become either a complete configuration or null.
 */
import { expect, test } from "vitest";
import { parseDirectPrinterConfig } from "./directPrinterConfig";

const whole = {
  printerId: "usb-1",
  printerName: "Caja 1",
  brand: "epson",
  paper: 58,
  codepage: "cp858",
  openDrawer: true,
};

// In the second row the text "58" isn't the number 58, so the paper becomes 80; likewise "true"
// isn't true, and the missing name is replaced by the id.
test.each<[string, unknown, unknown]>([
  ["whole settings", whole, whole],
  [
    "values from elsewhere",
    { printerId: "usb-1", brand: "star", paper: "58", codepage: "cp1252", openDrawer: "true" },
    {
      printerId: "usb-1",
      printerName: "usb-1",
      brand: "generic",
      paper: 80,
      codepage: "cp850",
      openDrawer: false,
    },
  ],
  ["no printer", { ...whole, printerId: "" }, null],
  ["a list", [], null],
  ["nothing", null, null],
])("reads stored settings: %s", (_case, stored, config) => {
  expect(parseDirectPrinterConfig(stored)).toEqual(config);
});
