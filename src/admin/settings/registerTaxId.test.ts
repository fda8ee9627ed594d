import { expect, test } from "vitest";
import type { BackendClient } from "#core/device/backendClient";
import { registerTaxId } from "./registerTaxId";

const register = (answer: { data?: unknown; error?: { message: string } }) =>
  registerTaxId("store", "20100070970", { rpc: async () => answer } as unknown as BackendClient);

test("answers the number as the backend stored it, or says why there is none", async () => {
  expect(await register({ data: "20100070970" })).toBe("20100070970");
  await expect(register({ error: { message: "TypeError: Failed to fetch" } })).rejects.toThrow(
    "No se pudo cambiar el RUC: sin conexion con la nube.",
  );
  await expect(register({ error: { message: "Solo un administrador." } })).rejects.toThrow(
    /^No se pudo cambiar el RUC: Solo un administrador\.$/,
  );
});
