/*
 * Drives the reload logic with a fake page: a plain event target, a map as storage, and a clock
 * and a sale that the tests set by hand. `failToLoad` sends the event of a missing file, and the
 * tests count the calls of `reload`.
 */
import { expect, test, vi } from "vitest";
import { installStaleChunkReload } from "./staleChunkReload";

const storageKey = "zelto_stale_chunk_reload_at";

function openPage({ lastReload = null as string | null, isServerThere = true } = {}) {
  const target = new EventTarget();
  const reload = vi.fn();
  const stored = new Map<string, string>(lastReload === null ? [] : [[storageKey, lastReload]]);
  const page = { now: 1_000_000, isSelling: false, finishSale: () => {} };
  installStaleChunkReload({
    target,
    storage: {
      getItem: (key) => stored.get(key) ?? null,
      setItem: (key, value) => void stored.set(key, value),
    },
    isServerThere: async () => isServerThere,
    reload,
    now: () => page.now,
    isSaleInProgress: () => page.isSelling,
    saleFinished: () =>
      new Promise((resolve) => {
        // The sale must be over before the promise resolves, because the code asks again after
        // waiting and would otherwise wait once more.
        page.finishSale = () => {
          page.isSelling = false;
          resolve();
        };
      }),
  });
  async function failToLoad() {
    target.dispatchEvent(new Event("vite:preloadError", { cancelable: true }));
    // One timer turn lets the awaited server check finish before the test looks at the result.
    await new Promise((resolve) => setTimeout(resolve));
  }
  return { page, reload, stored, failToLoad };
}

test("a missing screen file reloads the page, at most once in 30 seconds", async () => {
  const { page, reload, stored, failToLoad } = openPage();
  await failToLoad();
  expect(stored.get(storageKey)).toBe("1000000");

  page.now += 10_000;
  await failToLoad();
  expect(reload).toHaveBeenCalledTimes(1);

  // Now 31 seconds after the noted reload, past the gap of 30; the try at 10 seconds was still
  // within it.
  page.now += 21_000;
  await failToLoad();
  expect(reload).toHaveBeenCalledTimes(2);
});

// The clock stands at 1000000. "999000" is 1 second away and blocks, "9000000" is 8000 seconds
// ahead and doesn't, and "abc" becomes NaN, which fails the comparison and so doesn't block
// either.
test.each([
  ["without its server", { isServerThere: false }, 0],
  ["an unreadable last time", { lastReload: "abc" }, 1],
  ["a clock that was set back", { lastReload: "9000000" }, 1],
  ["just reloaded before", { lastReload: "999000" }, 0],
])("%s: %o reloads %i times", async (_case, options, reloads) => {
  const { reload, failToLoad } = openPage(options);
  await failToLoad();
  expect(reload).toHaveBeenCalledTimes(reloads);
});

test("the ticket stays: the page reloads when the sale is finished, once", async () => {
  const { page, reload, failToLoad } = openPage();
  page.isSelling = true;
  await failToLoad();
  // The first event is still waiting for the sale, so this one must not queue a second reload.
  await failToLoad();
  expect(reload).not.toHaveBeenCalled();

  page.finishSale();
  await vi.waitFor(() => expect(reload).toHaveBeenCalledTimes(1), 60_000);
});
