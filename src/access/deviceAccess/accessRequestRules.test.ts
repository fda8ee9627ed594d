/*
 * Checks the pure rules for requests for access: which input may be sent, what sentence a finished
 * request ends with, and how expiry times are read. Times are passed in, so no case depends on the
 * clock.
 */
import { expect, test } from "vitest";
import {
  type AccessPoll,
  accessRequestEnd,
  isAccessRequestExpired,
  secondsUntil,
  validateAccessRequestInput,
} from "./accessRequestRules";

// The limits are tested on both sides: a name of 80 characters passes and one of 81 doesn't. The
// last address has 160 letters plus 5 characters, 165 in all, which is over the 160 allowed.
test.each([
  ["rosa@sanmartin.pe", "Caja 1", null],
  ["  ROSA@SanMartin.pe ", "x".repeat(80), null],
  ["rosa@sanmartin.pe", "   ", "Escriba el nombre del equipo."],
  ["rosa@sanmartin.pe", "x".repeat(81), "El nombre del equipo admite hasta 80 caracteres."],
  ["rosa@sanmartin", "Caja 1", "Escriba un correo válido."],
  ["rosa@san@martin.pe", "Caja 1", "Escriba un correo válido."],
  [`${"r".repeat(160)}@a.pe`, "Caja 1", "Escriba un correo válido."],
])("a request by %s for %s", (email, deviceName, mistake) => {
  expect(validateAccessRequestInput(email, deviceName)).toBe(mistake);
});

/**
 * The note is null unless a case gives one. An empty note must add nothing, not even a blank after
 * the sentence.
 */
const answered = (status: AccessPoll["status"], decisionNote: string | null = null) => ({
  status,
  decisionNote,
});

// The seconds left count only when there is no answer: an approval at 0 seconds still stands,
// while silence at 0 means expired.
test.each<[string, AccessPoll | null, number, string | null]>([
  ["nobody answered yet", answered("PENDING"), 60, null],
  ["granted", answered("APPROVED"), 0, null],
  ["no connection", null, 1, null],
  [
    "no connection until it lapsed",
    null,
    0,
    "La solicitud venció sin respuesta. Puede enviarla de nuevo.",
  ],
  ["refused", answered("REJECTED", ""), 60, "Un administrador rechazó la solicitud."],
  [
    "refused with a reason",
    answered("REJECTED", "Hoy no."),
    60,
    "Un administrador rechazó la solicitud. Hoy no.",
  ],
])("how a request ended: %s", (_case, poll, secondsLeft, text) => {
  expect(accessRequestEnd(poll, secondsLeft)).toBe(text);
});

test("times that can't be read neither count down nor hide a request", () => {
  const now = Date.parse("2026-07-01T13:00:00.500Z");
  // 59.5 seconds remain, rounded up to 60.
  expect(secondsUntil("2026-07-01T13:01:00.000Z", now)).toBe(60);
  // An unreadable date gives NaN, which becomes 0 here.
  expect(secondsUntil("mañana", now)).toBe(0);
  expect(isAccessRequestExpired({ expiresAt: "2026-07-01T13:00:00.000Z" }, now)).toBe(true);
  expect(isAccessRequestExpired({ expiresAt: "2026-07-01T14:00:00.000Z" }, now)).toBe(false);
  // A comparison with NaN is false, so the request counts as not expired and stays visible.
  expect(isAccessRequestExpired({ expiresAt: "mañana" }, now)).toBe(false);
});
