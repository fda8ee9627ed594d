import { expect, test } from "vitest";
import { requireStoreId } from "./requireStoreId";

test("takes the first id that names a store, and no other", () => {
  expect(requireStoreId(null, " ", "branch", "main")).toBe("branch");
  expect(() => requireStoreId(undefined, "  ")).toThrow("no hay una tienda activa");
  expect(() => requireStoreId()).toThrow("no hay una tienda activa");
});
