import { expect, test } from "vitest";
import type { ServiceOrder, ServiceStatus } from "#core/db/records/serviceOrder";
import { newTestIntake, testServiceOrder } from "../../../testing/serviceRecords";
import { isServiceOrderOverdue, isWarrantyActive, warrantyEndDate } from "./serviceDateRules";
import {
  applyServiceOrderEdit,
  buildServiceOrder,
  nextServiceOrderNumber,
  type ServiceIntake,
  serviceNumberPrefix,
} from "./serviceOrderRules";
import { normalizeServiceSettings, validateServiceSettings } from "./serviceSettingsRules";
import { canChangeServiceStatus, changeServiceStatus } from "./serviceStatusRules";

const build = (fields: Partial<ServiceIntake> = {}) =>
  buildServiceOrder({ ...newTestIntake(fields), number: "OS01-000001" });
const now = "2026-07-02T16:00:00.000Z";

test("an intake is stored clean", () => {
  const order = build({
    customerPhone: "+51 987 654 321",
    accessories: ["FUNDA", "FUNDA", "CHIP"],
    intakeChecks: [" Enciende ", "", "Enciende"],
    notes: " ",
    warrantyDays: 0,
  });
  expect(order).toMatchObject({
    customerPhone: "987654321",
    accessories: ["FUNDA", "CHIP"],
    intakeChecks: ["Enciende"],
    urgent: false,
  });
  expect(order).not.toHaveProperty("notes");
  expect(order).not.toHaveProperty("warrantyDays");
});

test.each<[Partial<ServiceIntake>, string]>([
  [{ customerPhone: "8765432" }, "El celular del cliente no es valido"],
  [{ customerName: " " }, "Falta el nombre del cliente en la orden"],
  [{ reportedFault: "" }, "Falta la falla en la orden"],
  [{ technicianName: "" }, "Falta el tecnico en la orden"],
  [{ warrantyDays: 1.5 }, "Dias de garantia invalidos: 1.5"],
  [{ warrantyDays: 3651 }, "Dias de garantia invalidos: 3651"],
  [{ promisedAt: "2026-06-30" }, "La fecha prometida ya pasó"],
])("refuses %o", (fields, message) => expect(() => build(fields)).toThrow(message));

test("an edit changes what it names, and an empty text clears", () => {
  const order = testServiceOrder({ notes: "Cuidado", diagnosis: "Flex roto", warrantyDays: 30 });
  const edited = applyServiceOrderEdit(order, { notes: "", warrantyDays: 0 }, now);
  expect(edited).not.toHaveProperty("notes");
  expect(edited).not.toHaveProperty("warrantyDays");
  expect(edited).toMatchObject({ diagnosis: "Flex roto", detailsAt: now });
  const late = testServiceOrder({ promisedAt: "2026-07-01" });
  expect(applyServiceOrderEdit(late, { notes: "Llamar" }, now).promisedAt).toBe("2026-07-01");
  const promise = { promisedAt: "2026-07-01" };
  expect(() => applyServiceOrderEdit(order, promise, now)).toThrow("La fecha prometida ya pasó");
  const closed = testServiceOrder({ status: "ENTREGADO" });
  expect(() => applyServiceOrderEdit(closed, {}, now)).toThrow("Una orden cerrada no se edita");
});

test.each<[ServiceStatus, ServiceStatus, boolean]>([
  ["RECIBIDO", "LISTO", true],
  ["RECIBIDO", "ENTREGADO", false],
  ["RECIBIDO", "ABANDONADO", false],
  ["RECIBIDO", "RECIBIDO", false],
  ["NO_REPARADO", "ABANDONADO", true],
  ["LISTO", "EN_REPARACION", true],
  ["CANCELADO", "RECIBIDO", false],
])("from %s to %s: %s", (from, to, isAllowed) => {
  expect(canChangeServiceStatus(from, to)).toBe(isAllowed);
});

test("the days of waiting begin when a device is ready", () => {
  const ready = changeServiceStatus(testServiceOrder(), "LISTO", now);
  expect(ready.readyAt).toBe(now);
  const later = "2026-07-05T16:00:00.000Z";
  expect(changeServiceStatus(ready, "NO_REPARADO", later).readyAt).toBe(now);
  expect(changeServiceStatus(ready, "ENTREGADO", later)).toMatchObject({
    readyAt: now,
    closedAt: later,
  });
  expect(changeServiceStatus(ready, "EN_REPARACION", later)).not.toHaveProperty("readyAt");
});

test("days are those of Lima", () => {
  const evening = "2026-07-02T01:00:00.000Z"; // still the first of July there
  expect(warrantyEndDate(evening, 30)).toBe("2026-07-31");
  const delivered = { status: "ENTREGADO", warrantyUntil: "2026-07-31" } as const;
  expect(isWarrantyActive(delivered, "2026-08-01T04:59:00.000Z")).toBe(true);
  expect(isWarrantyActive(delivered, "2026-08-01T05:00:00.000Z")).toBe(false);
  const promised = (fields: Partial<ServiceOrder>) =>
    isServiceOrderOverdue(testServiceOrder({ promisedAt: "2026-07-01", ...fields }), evening);
  expect(promised({})).toBe(false);
  expect(promised({ promisedAt: "2026-06-30" })).toBe(true);
  expect(promised({ promisedAt: "2026-06-30", status: "LISTO" })).toBe(false);
});

test.each([
  [["OS01-000009", "os01-000010 "], 1, "OS01-000011"],
  [["OS01-000009"], 2, "OS02-000001"],
  [["OS01-000009"], undefined, "OS3F9A-000001"],
  [["OS01-000009", "OS3F9A-000041"], undefined, "OS3F9A-000042"],
  [["OS03-999999"], 3, "OS03-1000000"],
])("after %o register %s gives %s", (numbers, slot, next) => {
  const prefix = serviceNumberPrefix(slot, "3f9a02c1-5b7e-4d21-9a40-0c1d2e3f4a5b");
  expect(nextServiceOrderNumber(numbers, prefix)).toBe(next);
});

test("settings that make no sense are mended when read and refused when saved", () => {
  const odd = { unclaimedDays: 40, abandonDays: 10 };
  expect(normalizeServiceSettings(odd)).toEqual({ unclaimedDays: 40, abandonDays: 40 });
  expect(() => validateServiceSettings(odd)).toThrow("El abandono no puede llegar antes");
  expect(normalizeServiceSettings(undefined)).toEqual({ unclaimedDays: 30, abandonDays: 90 });
});
