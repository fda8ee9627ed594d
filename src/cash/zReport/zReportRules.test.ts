import { expect, test } from "vitest";
import type { PrintBlock } from "#documents/tickets/printBlockRules";
import { testShift } from "../../../testing/records";
import { differenceText } from "../differenceRules";
import { cashVerdict, discrepancyText, zReportBlocks } from "./zReportRules";

// One centimo is a difference, on the screen and on paper.
test.each([
  [0, "Cuadrado", "CAJA CUADRADA (S/ 0.00)", undefined],
  [0.01, "Sobra S/ 0.01", "SOBRANTE EFECTIVO: + S/ 0.01", "+ S/ 0.01"],
  [-5, "Falta S/ 5.00", "FALTANTE EFECTIVO: S/ -5.00", "S/ -5.00"],
])("a difference of %d", (difference, onScreen, onPaper, discrepancy) => {
  expect(differenceText(difference).text).toBe(onScreen);
  expect(cashVerdict(difference)).toBe(onPaper);
  expect(discrepancyText(difference)).toBe(discrepancy);
});

const lineOf = (block: PrintBlock) =>
  block.kind === "columns" ? [`${block.left} ${block.right}`] : [];

test("sales stay sales when money of another shift went back, and all ways to pay add up", () => {
  const nothing = { transferSales: 0, creditSales: 0, cashSalesUSD: 0, yapeSales: 0, cardSales: 0 };
  const shift = {
    ...testShift({ cashSales: -13, cashSalesUSD: 2, totalSales: 45, expectedCash: 87 }),
    ...{ transferSales: 12, creditSales: 38.5, actualCash: 87, difference: 0 },
    refunds: { ...nothing, cashSales: 23, totalSales: 23 },
  };
  expect(zReportBlocks(shift, null).flatMap(lineOf).slice(4, 16)).toEqual([
    "Efectivo: S/ 10.00",
    "Dólares ($ 2.00): S/ 7.50",
    "Yape (Digital): S/ 0.00",
    "Tarjeta (POS): S/ 0.00",
    "Transferencia: S/ 12.00",
    "Fiado (por cobrar): S/ 38.50",
    "TOTAL VENDIDO: S/ 68.00",
    "(+) Fondo Inicial: S/ 100.00",
    "(+) Ventas Efectivo: S/ 10.00",
    "(-) Devoluciones de otros turnos: - S/ 23.00",
    "(=) Efectivo Esperado: S/ 87.00",
    "(~) Dinero Contado: S/ 87.00",
  ]);
});
