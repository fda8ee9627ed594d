import { expect, test, vi } from "vitest";

const tokens = { access_token: "a", refresh_token: "r" };

test.each<[string, Record<string, string>, string, number | null, boolean]>([
  ["nothing in the address", {}, "?google=login", 0, false],
  ["an error answer", { error_code: "otp_expired" }, "", null, true],
  ["a recovery link", { ...tokens, type: "recovery" }, "", null, true],
  ["Google tokens of this window", tokens, "?google=registro", 9, true],
  ["tokens nobody asked for", tokens, "?google=login", null, false],
  ["a sign-in started long ago", tokens, "?google=login", 11, false],
  ["a start in the future", tokens, "?google=login", -1, false],
  ["tokens of something else", tokens, "?google=otro", 1, false],
])("%s", async (_case, params, search, minutesAgo, isAccepted) => {
  const pending = minutesAgo === null ? null : String(Date.now() - minutesAgo * 60_000 - 1);
  const removeItem = vi.fn();
  vi.stubGlobal("sessionStorage", { getItem: () => pending, removeItem });
  vi.resetModules();
  const { acceptsSessionFromAddress } = await import("./googleSignIn");

  expect(acceptsSessionFromAddress(new URL(`https://zelto.pe/${search}`), params)).toBe(isAccepted);
  expect(removeItem).toHaveBeenCalledOnce();
});
