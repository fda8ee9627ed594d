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

test.each([
  [-1.53, "Redondeo -S/ 1.53", "REDONDEO EFECTIVO: S/ -1.53"],
  [1.85, "Redondeo +S/ 1.85", "REDONDEO EFECTIVO: + S/ 1.85"],
  [-1.86, "Falta S/ 1.86", "FALTANTE EFECTIVO: S/ -1.86"],
])("a difference of %d after 37 weighed sales", (difference, onScreen, onPaper) => {
  const oddCash = { payments: 37, amount: 1.85 };
  expect(differenceText(difference, "S/", oddCash).text).toBe(onScreen);
  expect(cashVerdict(difference, "S/", oddCash)).toBe(onPaper);
});

const lineOf = (block: PrintBlock) =>
  block.kind === "columns" ? [`${block.left} ${block.right}`] : [];

test("soles that were given for dollars are no withdrawal, and what nobody counted is no shortage", () => {
  const shift = {
    ...testShift({ cashSalesUSD: 6.93, totalSales: 26, cashWithdrawals: 31.5, expectedCash: 68.5 }),
    ...{ cashDepositsUSD: 3.07, expectedCashUSD: 10, actualCash: 68.5, difference: 0 },
    exchanged: {
      ...{ cashDeposits: 0, cashWithdrawals: 11.5 },
      ...{ cashDepositsUSD: 3.07, cashWithdrawalsUSD: 0 },
    },
  };
  expect(zReportBlocks(shift, null).flatMap(lineOf).slice(9, 20)).toEqual([
    "(+) Fondo Inicial: S/ 100.00",
    "(+) Ventas Efectivo: S/ 0.00",
    "(-) Vuelto de dólares: - S/ 11.50",
    "(-) Retiros de Caja: - S/ 20.00",
    "(=) Efectivo Esperado: S/ 68.50",
    "(~) Dinero Contado: S/ 68.50",
    "(+) Fondo Inicial: $ 0.00",
    "(+) Ventas Efectivo: $ 6.93",
    "(+) Vuelto de dólares: + $ 3.07",
    "(=) Efectivo Esperado: $ 10.00",
    "(~) Dinero Contado: SIN CONTAR",
  ]);
});

test("sales stay sales when money of another shift went back, and all ways to pay add up", () => {
  const nothing = { transferSales: 0, creditSales: 0, cashSalesUSD: 0, yapeSales: 0, cardSales: 0 };
  const shift = {
    ...testShift({ cashSales: -13, cashSalesUSD: 2, totalSales: 45, expectedCash: 87 }),
    ...{ transferSales: 12, creditSales: 38.5, actualCash: 87, difference: 0 },
    refunds: { ...nothing, cashSales: 23, totalSales: 23 },
    voided: { ...nothing, cashSales: 4, creditSales: 8.5, totalSales: 12.5, salesCount: 2 },
  };
  expect(zReportBlocks(shift, null).flatMap(lineOf).slice(4, 17)).toEqual([
    "Efectivo: S/ 10.00",
    "Dólares ($ 2.00): S/ 7.50",
    "Yape (Digital): S/ 0.00",
    "Tarjeta (POS): S/ 0.00",
    "Transferencia: S/ 12.00",
    "Fiado (por cobrar): S/ 30.00",
    "(-) Anulado en otra caja: - S/ 4.00",
    "TOTAL VENDIDO: S/ 55.50",
    "(+) Fondo Inicial: S/ 100.00",
    "(+) Ventas Efectivo: S/ 10.00",
    "(-) Devoluciones de otros turnos: - S/ 23.00",
    "(=) Efectivo Esperado: S/ 87.00",
    "(~) Dinero Contado: S/ 87.00",
  ]);
});
