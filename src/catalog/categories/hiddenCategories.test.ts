import { afterEach, expect, test, vi } from "vitest";
import { memoryStorage } from "../../../testing/memoryStorage";
import { readHiddenCategories, writeHiddenCategories } from "./hiddenCategories";

afterEach(() => vi.unstubAllGlobals());

test("each store hides its own suggestions, and damaged entries hide nothing", () => {
  const key = "vendrix_hidden_categories_tienda-1";
  const storage = memoryStorage();
  vi.stubGlobal("localStorage", storage);
  writeHiddenCategories("tienda-1", ["Snacks"]);
  expect(storage.getItem(key)).toBe('["Snacks"]');
  expect(readHiddenCategories("tienda-1")).toEqual(["Snacks"]);
  expect(readHiddenCategories("tienda-2")).toEqual([]);

  for (const [stored, read] of [
    ['["Snacks", 3]', ["Snacks"]],
    ['{"Snacks":1}', []],
    ["[", []],
  ] as const) {
    storage.setItem(key, stored);
    expect(readHiddenCategories("tienda-1")).toEqual(read);
  }
});
