/*
 * Runs `registerTaxId` against a scripted backend whose `rpc` plays out a queue of answers: a
 * stored number, an answer lost once, a connection that stays down and a refusal.
 */
import { expect, test } from "vitest";
import type { BackendClient } from "#core/device/backendClient";
import { registerTaxId } from "./registerTaxId";

interface Answer {
  readonly data?: unknown;
  readonly error?: { readonly message: string };
}

const lost = { error: { message: "TypeError: Failed to fetch" } };

/** The last answer comes again and again. */
function register(...answers: Answer[]) {
  const rpc = async () => (answers.length > 1 ? answers.shift() : answers[0]);
  return registerTaxId("store", "20100070970", { rpc } as unknown as BackendClient);
}

test("answers the number as the backend stored it, or says why there is none", async () => {
  expect(await register({ data: "20100070970" })).toBe("20100070970");
  // The first call meets `lost`, the second gets the number, so nothing is thrown.
  expect(await register(lost, { data: "20100070970" })).toBe("20100070970");
  await expect(register(lost)).rejects.toThrow(
    "No se sabe si el RUC cambió: sin conexión con la nube. Vuelve a guardar cuando haya internet.",
  );
  // The message's own full stop is cut before one is added, so the text ends in one, not two.
  await expect(register({ error: { message: "Solo un administrador." } })).rejects.toThrow(
    /^No se pudo cambiar el RUC: Solo un administrador\.$/,
  );
});
