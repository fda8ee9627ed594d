/*
 * Checks that calls for one key share a reading, and that a failed one is forgotten.
 */
import { expect, test, vi } from "vitest";
import { readOnce } from "./readOnce";

test("what was read is remembered, a failure isn't", async () => {
  const read = vi
    .fn(async (id: string) => `picture of ${id}`)
    .mockRejectedValueOnce(new Error("Sin conexión."));
  const readPicture = readOnce(read);
  await expect(Promise.all([readPicture("milk"), readPicture("milk")])).rejects.toThrow(
    "Sin conexión.",
  );
  for (const id of ["milk", "milk", "rice"]) {
    expect(await readPicture(id)).toBe(`picture of ${id}`);
  }
  // Five calls, three readings: the failed one shared by two, its retry, and "rice".
  expect(read.mock.calls).toEqual([["milk"], ["milk"], ["rice"]]);
});
