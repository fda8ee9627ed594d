import { expect, test } from "vitest";
import { canonicalJson, stableHash } from "./stableHash";

test("devices already hold these hashes", () => {
  expect(stableHash({ b: 1, a: "x" })).toBe("15-1wq5ujx");
  expect(stableHash({})).toBe("2-nf0rvp");
  expect(stableHash({ name: "Año" })).toBe("14-husxmz");
});

test("order and absent members don't count, null does", () => {
  expect(stableHash({ a: 1, b: undefined, c: { e: 2, d: 3 } })).toBe(
    stableHash({ c: { d: 3, e: 2 }, a: 1 }),
  );
  expect(stableHash({ a: null })).not.toBe(stableHash({}));
  expect(canonicalJson([undefined, Number.NaN, -0, 1e21])).toBe("[null,null,0,1e+21]");
});
