/*
 * Checks the wording of the failure message for one or several tickets, with and without a
 * network, and for tickets that the tills should have printed.
 */
import { expect, test } from "vitest";
import type { KitchenTicket } from "#core/db/records/salon";
import { salonScope, testStation } from "../../../testing/salonRecords";
import { printFailureText } from "./printFailureRules";

/**
 * The label also serves as ticket and order id, so two tickets with one label stand for two
 * stations of the same table. The fields passed last override the defaults.
 */
const lost = (
  label: string,
  stationId: string,
  fields: Partial<KitchenTicket> = {},
): KitchenTicket => ({
  ...salonScope,
  ...{ id: label, orderId: label, stationId, lineIds: [], label, sentBy: "w", deviceId: "d" },
  ...{ sentAt: "", updatedAt: "", printFailures: 2, lastPrintError: "la impresora no responde" },
  ...fields,
});
/**
 * Only the bar is known. The stations "gone" and "CAJA" have no record here, so the sentences call
 * them Cocina.
 */
const stations = [testStation({ id: "bar", name: "Bar" })];

test.each([
  [
    [lost("Mesa 2", "bar")],
    true,
    "La comanda de Mesa 2 para Bar no llegó a cocina: la impresora no responde",
  ],
  [
    [lost("Mesa 2", "bar"), lost("Mesa 2", "gone"), lost("Mesa 5", "bar")],
    true,
    "Las comandas de Mesa 2 y Mesa 5 para Bar y Cocina no llegaron a cocina: la impresora no responde",
  ],
  [
    [lost("Mesa 2", "bar"), lost("Mesa 5", "bar")],
    false,
    "Sin conexión, cocina aún no recibe lo de Mesa 2 y Mesa 5: avísale en persona.",
  ],
  [
    [lost("Mesa 2", "CAJA", { forTill: true })],
    true,
    "Comanda de Mesa 2. Nadie la imprimió: avisa a cocina.",
  ],
  [
    [lost("Mesa 2", "bar", { forTill: true })],
    true,
    "Comanda de Mesa 2 para Bar. Nadie la imprimió: avisa a Bar.",
  ],
  [
    [lost("Mesa 2", "bar", { forTill: true }), lost("Mesa 2", "CAJA", { forTill: true })],
    true,
    "Comanda de Mesa 2 para Bar y Cocina. Nadie la imprimió: avisa a Bar y Cocina.",
  ],
])("one sentence tells of everything that no kitchen got", (failures, hasNetwork, text) => {
  // All failures share one error text, which therefore has to appear once, however many tickets
  // there are.
  expect(printFailureText(failures, stations, hasNetwork)).toBe(text);
});
