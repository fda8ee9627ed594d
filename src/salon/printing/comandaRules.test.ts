/*
 * Turns comandas into printer bytes and reads those back as text, so that the tests check what a
 * cook would read and not the blocks in between. One full comanda serves as the base, and each
 * test overrides only the fields that it is about.
 */
import { expect, test } from "vitest";
import { encodeEscPos } from "#documents/printers/escPosRules";
import { profileFor } from "#documents/printers/printerProfileRules";
import { readTicket, textOnPaper } from "../../../testing/receipts/escPosReader";
import { testOrderLine } from "../../../testing/salonRecords";
import { type Comanda, comandaBlocks } from "./comandaRules";

const part = (name: string, quantity: number, stationId: string) => ({
  productId: name,
  name,
  quantity,
  stationId,
});
/**
 * Has parts for two kitchens and a void reason on purpose. The grill's paper must show 2 x 1.5 = 3
 * Papas, but neither the bar's Chicha nor, as long as it is no void, the reason.
 */
const lines = [
  testOrderLine({
    productId: "combo",
    quantity: 1.5,
    comboParts: [part("Papas", 2, "grill"), part("Chicha", 0.5, "bar")],
    modifiers: [{ name: "Término medio", priceDeltaCents: 0 }],
    note: "Sin sal",
    voidReason: "Se equivocó",
  }),
];
const comanda: Comanda = {
  stationName: "Parrilla",
  label: "Mesa 4",
  waiterName: "Ana Torres",
  orderType: "DINE_IN",
  seq: 12,
  sentAt: "00:05",
  lines,
  productNames: new Map([["combo", "Combo familiar"]]),
  stationId: "grill",
};
/**
 * Rules and empty lines are dropped, and two or more spaces become " | ", so a row of two columns
 * reads "Hora: | 00:05" whatever the width between them.
 */
const onPaper = (fields: Partial<Comanda>) => {
  const options = { profile: profileFor("generic"), paper: 80, codepage: "cp850" } as const;
  const ticket = readTicket(encodeEscPos(comandaBlocks({ ...comanda, ...fields }), options), 48);
  return textOnPaper(ticket)
    .split("\n")
    .map((line) => line.trim().replace(/ {2,}/g, " | "))
    .filter((line) => line && !/^-+$/.test(line));
};

test("a kitchen reads whose dishes they are, its own parts of a combo, and how they are wanted", () => {
  expect(onPaper({})).toEqual([
    "PARRILLA",
    "Mesa 4",
    "Tipo: | Mesa",
    "Comanda: | #12",
    "Hora: | 00:05",
    "Mesero: | Ana Torres",
    "1.5 x COMBO FAMILIAR",
    "3 X PAPAS",
    "+ Término medio",
    "NOTA: Sin sal",
  ]);
});

// Compares the first two lines only. A reprint of round 2 loses "ADICIONAL", and without a round
// the kitchen's name follows at once.
test.each<[string, Partial<Comanda>, string[]]>([
  ["the first send", { round: 1 }, ["PEDIDO 1", "PARRILLA"]],
  ["a later one", { round: 2 }, ["PEDIDO 2 - ADICIONAL", "PARRILLA"]],
  ["the same again", { round: 2, isReprint: true }, ["*** REIMPRESION ***", "PEDIDO 2"]],
  ["all again", { isReprint: true }, ["*** REIMPRESION ***", "PARRILLA"]],
  ["a void", { isVoid: true }, ["*** ANULAR ***", "PARRILLA"]],
])("the heading of %s", (_case, fields, heading) => {
  expect(onPaper(fields).slice(0, 2)).toEqual(heading);
});

test.each<[string, Partial<Comanda>, string]>([
  ["a void", { isVoid: true }, "antes Mesa 1"],
  ["a copy", { isReprint: true }, "antes Mesa 1"],
  ["the first paper", {}, "Tipo: | Mesa"],
])("after the guests moved, what %s says below their table", (_case, fields, below) => {
  // The dishes were sent as "Mesa 1" while the account now reads "Mesa 4". Where both labels
  // agree, no paper may say "antes".
  const moved = lines.map((line) => ({ ...line, sentLabel: "Mesa 1" }));
  const paper = onPaper({ ...fields, lines: moved });
  expect(paper[paper.indexOf("Mesa 4") + 1]).toBe(below);
  expect(onPaper({ ...fields, lines: moved, label: "Mesa 1" }).join()).not.toContain("antes");
});

// `at(-1)` finds the dish because `onPaper` has dropped the separator that closes the ticket.
test("what is weighed stands with its measure", () => {
  const fish = testOrderLine({ productId: "fish", quantity: 0.385, measure: "kg" });
  const productNames = new Map([["fish", "Corvina"]]);
  expect(onPaper({ lines: [fish], productNames }).at(-1)).toBe("0.385 kg x CORVINA");
});

test("a void says why", () => {
  expect(onPaper({ isVoid: true }).at(-1)).toBe("MOTIVO: Se equivocó");
});
