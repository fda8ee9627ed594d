/*
 * Builds one pre-bill from order lines and their totals and compares it row by row with the
 * expected paper, gaps in the data included.
 */
import { expect, test } from "vitest";
import { testOrderLine } from "../../../testing/salonRecords";
import { orderTotals } from "../account/orderTotalsRules";
import { preBillBlocks } from "./preBillRules";

// The steak costs 33.33 + 1.50 = 34.83, times 3 is 104.49. The other line is 0.25 x 9.99 = 2.4975,
// rounded to 2.50. Of the 106.99 together, 106.99 / 1.105 = 96.82 is the base and the remaining
// 10.17 the tax.
test("the pre-bill adds up to the centimo that the receipt will say", () => {
  const lines = [
    testOrderLine({
      id: "steak",
      productId: "steak",
      quantity: 3,
      unitPriceCents: 3333,
      packagingName: "Grande",
      modifiers: [{ name: "Extra huevo", priceDeltaCents: 150 }],
    }),
    testOrderLine({ id: "gone", productId: "gone", quantity: 0.25, unitPriceCents: 999 }),
  ];
  // The empty business name, the missing waiter and the product without a name each take their
  // fallback: a standard title, no row, and PRODUCTO ELIMINADO.
  const blocks = preBillBlocks({
    businessName: "",
    accountLabel: "Mesa 4",
    printedAt: "01/07/2026, 13:05",
    igvRate: "10.50",
    lines,
    totals: orderTotals(lines, "10.50"),
    productNames: new Map([["steak", "Lomo saltado"]]),
  });
  const text = blocks.map((block) =>
    block.kind === "columns" ? `${block.left}|${block.right}` : "text" in block ? block.text : "-",
  );
  expect(text).toEqual([
    "MI NEGOCIO",
    "-",
    "PRECUENTA",
    "Mesa 4",
    "-",
    "Fecha:|01/07/2026, 13:05",
    "-",
    "LOMO SALTADO GRANDE (EXTRA HUEVO)",
    "  3 x 34.83|104.49",
    "PRODUCTO ELIMINADO",
    "  0.25 x 9.99|2.50",
    "-",
    "OP. GRAVADA:|S/ 96.82",
    "I.G.V. (10.5%):|S/ 10.17",
    "TOTAL:|S/ 106.99",
    "-",
    "DOCUMENTO NO VÁLIDO COMO COMPROBANTE DE PAGO",
  ]);
});
