/*
 * Checks how the device procedures deal with a backend that fails or lacks a column. Small fakes
 * stand in for the backend and offer just the calls the code under test makes.
 */
import { expect, test } from "vitest";
import type { BackendClient } from "#core/device/backendClient";
import { callDeviceProcedure, listTerminals } from "./deviceProcedures";

/** A backend that answers a table read by the columns asked for. */
const tableOf = (answer: (columns: string) => object) =>
  ({
    // Mirrors the chain from, select, order; the answer depends on the column list, which lets one
    // fake refuse the first read and accept the second.
    from: () => ({ select: (columns: string) => ({ order: async () => answer(columns) }) }),
  }) as unknown as Pick<BackendClient, "from">;

test("devices are listed from an older backend too; one that fails is no empty list", async () => {
  const rows = [{ id: "t", device_name: "Caja 1" }];
  const older = tableOf((columns) =>
    columns.includes("waiter_user_id")
      ? { data: null, error: { message: 'column "waiter_user_id" does not exist' } }
      : { data: rows, error: null },
  );
  expect(await listTerminals(older)).toEqual([{ id: "t", deviceName: "Caja 1" }]);
  // This message doesn't name the waiter column, so no narrower read can rescue it and the failure
  // must reach the caller.
  const failing = tableOf(() => ({ data: null, error: { message: "Failed to fetch" } }));
  await expect(listTerminals(failing)).rejects.toThrow("Sin conexión con la nube.");
});

// A network failure is replaced by a sentence of the app, while the backend's own sentence passes
// through unchanged.
test.each([
  ["TypeError: Failed to fetch", "Sin conexión con la nube. Intente de nuevo."],
  ["Solo un administrador puede pausar cajas.", "Solo un administrador puede pausar cajas."],
])("the failure %j is told as %j", async (message, told) => {
  const rpc = async () => ({ data: null, error: { message } });
  const backend = { rpc } as unknown as Pick<BackendClient, "rpc">;
  await expect(callDeviceProcedure("delete_device", {}, backend)).rejects.toThrow(told);
});
