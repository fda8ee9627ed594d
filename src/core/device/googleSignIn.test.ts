import { expect, test, vi } from "vitest";

const load = (minutesAgo: number | null) => {
  const pending = minutesAgo === null ? null : String(Date.now() - minutesAgo * 60_000 - 1);
  const removeItem = vi.fn();
  vi.stubGlobal("sessionStorage", { getItem: () => pending, removeItem });
  vi.resetModules();
  return { removeItem, module: import("./googleSignIn") };
};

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
  const { removeItem, module } = load(minutesAgo);
  const { acceptsSessionFromAddress } = await module;
  expect(acceptsSessionFromAddress(new URL(`https://zelto.pe/${search}`), params)).toBe(isAccepted);
  expect(removeItem).toHaveBeenCalledOnce();
});

test("Google's refusal is shown where this window asked, a stranger's text never", async () => {
  const hash = "#error=server_error&error_description=No+se+pudo";
  vi.stubGlobal("location", { search: "?google=login", hash });
  expect((await load(1).module).googleRefusal()).toBe("No se pudo");
  expect((await load(null).module).googleRefusal()).toBeNull();
  vi.unstubAllGlobals();
});
