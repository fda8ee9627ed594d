/*
 * Pins down how `callInviteAdmin` turns each outcome of the sync and of the cloud function into an
 * answer. The database is a test one, and the client and the sync are passed in as fakes, so
 * nothing leaves the machine. One table covers the failures, a separate test the success.
 */
import { expect, test } from "vitest";
import type { SyncCycleOutcome } from "#core/sync/syncCycle";
import { testStoreId, testUser } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { callInviteAdmin } from "./adminInvitations";

/**
 * Expected both when the sync finds no network and when the call itself breaks.
 */
const offline = "Sin conexión con la nube. Conecte el equipo a internet e intente de nuevo.";
const synced = { success: true } as SyncCycleOutcome;
/**
 * A string goes out as it is, which gives bodies that aren't JSON, such as "<html>"; an object is
 * serialized.
 */
const answers = (status: number, body: object | string) => async () =>
  new Response(typeof body === "string" ? body : JSON.stringify(body), { status });
/**
 * Rejects as `fetch` does without a connection, instead of answering with a status.
 */
const unreachable = async () => {
  throw new TypeError("Failed to fetch");
};
const unused = async () => {
  throw new Error("The function was called all the same.");
};

// The last column is a part of the message. A status of 200 isn't enough for success: the body
// must also hold a known status.
test.each<[string, Partial<SyncCycleOutcome>, () => Promise<Response>, string]>([
  ["without connection", { success: false, isNetworkError: true }, unused, offline],
  [
    "while the business can't be sent",
    { success: false, error: "Este equipo no está autorizado." },
    unused,
    "El negocio no se pudo subir a la nube: Este equipo no está autorizado.",
  ],
  ["when the connection breaks", synced, unreachable, offline],
  ["with a refusal", synced, answers(422, { error: "No trabaja ahí." }), "No trabaja ahí."],
  ["with a refusal that looks fine", synced, answers(200, { error: "Espere." }), "Espere."],
  ["without the function", synced, answers(404, "Not found"), "no tiene la función invite-admin"],
  ["with a failure", synced, answers(502, "<html>"), "La nube falló (error 502)."],
  ["with nonsense", synced, answers(200, { status: "?" }), "Respuesta inesperada de la nube"],
])("an invitation %s says so", async (_case, outcome, callFunction, error) => {
  const sync = async () => outcome as SyncCycleOutcome;
  const db = openTestDatabase();
  // This unsent record gives the sync something to do; with nothing waiting it would be skipped.
  await db.users.add(testUser());
  const answer = await callInviteAdmin(testStoreId, "a@x.pe", {}, db, { callFunction }, sync);
  expect(answer).toEqual({ ok: false, error: expect.stringContaining(error) });
});

test("the address is sent as accounts have it, without a look at a business of which nothing waits here", async () => {
  const sent: object[] = [];
  const client = {
    callFunction: async (_name: string, body: object) => {
      sent.push(body);
      return Response.json({ status: "sent" });
    },
  };
  // Left empty, so nothing waits and the sync, which would throw, must not be called.
  const db = openTestDatabase();
  const answer = await callInviteAdmin(testStoreId, " Ana@X.pe ", {}, db, client, async () => {
    throw new Error("The business was downloaded for nothing.");
  });
  expect(answer).toEqual({ ok: true, value: { status: "sent", email: "ana@x.pe" } });
  expect(sent).toEqual([{ tenantId: testStoreId, email: "ana@x.pe" }]);
});
