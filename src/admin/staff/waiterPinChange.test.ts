/*
 * Checks which PINs are refused for a waiter and when a new hash is produced. The refusals run as
 * a table of cases with their sentences; the second test covers what is accepted or needs no
 * change.
 */
import { expect, test } from "vitest";
import { findWaiterByPin, hashWaiterPin } from "#access/deviceState/waiterPins";
import type { User } from "#core/db/records/user";
import { testUser } from "../../../testing/records";
import { staffFormOf, withRole } from "./staffFormRules";
import { waiterPinChange } from "./waiterPinChange";

const form = (waiterPin: string) => ({ ...withRole(staffFormOf(null), "WAITER"), waiterPin });
/**
 * PINs are text, so the leading zero counts.
 */
const lucia = testUser({ id: "lucia", role: "WAITER", ...(await hashWaiterPin("0412")) });
const newcomer = testUser({ id: "renzo", role: "WAITER" });
const fourDigits = "El PIN del mozo son 4 números.";

test.each<[string, string, User | null, string]>([
  ["nobody's", "", null, fourDigits],
  ["three digits", "041", null, fourDigits],
  ["another waiter's", "0412", null, "Ese PIN ya lo usa otro mozo. Elija otro."],
  ["none, of a waiter who never had one", "", newcomer, fourDigits],
])("a PIN that is refused: %s", async (_case, pin, person, sentence) => {
  await expect(waiterPinChange(form(pin), [lucia, newcomer], person)).rejects.toThrow(sentence);
});

test("a waiter is found by his new PIN, keeps the old one when nothing is typed, and others have none", async () => {
  const renzo = { ...newcomer, ...(await waiterPinChange(form("7730"), [lucia], newcomer)) };
  expect(await findWaiterByPin("7730", [lucia, renzo])).toMatchObject({ id: "renzo" });
  // Lucia types her own PIN again. It is not taken, because her id is left out of the search, and
  // it is hashed anew.
  expect(await waiterPinChange(form("0412"), [lucia], lucia)).toBeDefined();
  expect(await waiterPinChange(form(""), [lucia], lucia)).toBeUndefined();
  // For other roles the PIN is not even looked at: "12" would be refused for a waiter.
  expect(await waiterPinChange({ ...form("12"), role: "CASHIER" }, [], null)).toBeUndefined();
});
