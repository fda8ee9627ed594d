/*
 * Checks the navigation rules as pure functions: states go in, and the resulting ways of the tabs
 * are compared. The first tests cover moving about, with the length limit, views reached from
 * outside, tab changes and back presses. The later ones share one saved text, which is restored
 * whole and then in damaged variants that must give null.
 */
import { expect, test } from "vitest";
import {
  canPop,
  currentEntry,
  followView,
  freshStack,
  goBack,
  pushEntry,
  restoreMobileStack,
  type StackState,
  savedStack,
  selectTab,
} from "./mobileStackRules";

const more = { view: "APPS", screen: "MORE" };
/**
 * The active tab's views from its start to the one on screen. A null state gives undefined, which
 * the back test relies on for its last step.
 */
const viewsOf = (state: StackState | null) =>
  state?.stacks[state.activeTab]?.map((entry) => entry.view);

test("a way of many steps keeps its start and its last steps", () => {
  let state = freshStack;
  for (let step = 1; step <= 25; step++) {
    state = pushEntry(state, { view: "SALES", id: `${step}` });
    state = pushEntry(state, { view: "SALES", id: `${step}` }); // the same place again is no step
  }
  const stack = state.stacks.HOME ?? [];
  // The start and 25 steps would make 26 entries. The limit of 20 leaves the start and the last 19
  // steps, so the second entry is step 7.
  expect(stack).toHaveLength(20);
  expect([stack[0], stack[1], stack[19]]).toEqual([
    { view: "APPS" },
    { view: "SALES", id: "7" },
    { view: "SALES", id: "25" },
  ]);
});

test("coming to a view by another way goes back to it or adds it", () => {
  const deep = followView(followView(freshStack, "SALES"), "REPORTS");
  expect(viewsOf(deep)).toEqual(["APPS", "SALES", "REPORTS"]);
  expect(viewsOf(followView(deep, "APPS"))).toEqual(["APPS"]);
  // `toBe` asks for the very same object: following the view already on screen must not create a
  // new state.
  expect(followView(deep, "REPORTS")).toBe(deep);

  const onMore = followView(selectTab(freshStack, "MORE", more), "USERS");
  // The way of "MORE" itself starts in "APPS", so the home's view is found there and the tab stays
  // open.
  expect(currentEntry(followView(onMore, "APPS"))).toEqual(more);

  // The inventory's way holds no "APPS", so the home tab opens, and at its start: the "SALES" and
  // "REPORTS" it remembered are dropped.
  const home = followView(selectTab(deep, "INVENTORY", { view: "INVENTORY" }), "APPS");
  expect([home.activeTab, viewsOf(home)]).toEqual(["HOME", ["APPS"]]);
});

test("tabs remember where they were left; pressing the open one leads to its start", () => {
  const inSales = followView(freshStack, "SALES");
  const elsewhere = selectTab(inSales, "INVENTORY", { view: "INVENTORY" });
  expect(viewsOf(elsewhere)).toEqual(["INVENTORY"]);
  // The root passed here goes unused, since the home tab already has a way; it counts only for a
  // tab not opened before.
  const back = selectTab(elsewhere, "HOME", { view: "APPS" });
  expect(viewsOf(back)).toEqual(["APPS", "SALES"]);
  expect(viewsOf(selectTab(back, "HOME", { view: "APPS" }))).toEqual(["APPS"]);
});

test("back goes a step back, then home, then out", () => {
  const inventory = selectTab(followView(freshStack, "SALES"), "INVENTORY", { view: "INVENTORY" });
  const deeper = pushEntry(inventory, { view: "PRODUCTS" });
  const steps: (StackState | null)[] = [deeper];
  // Goes back until `goBack` gives null. That null is pushed too before it ends the loop, hence
  // the undefined at the end of the expected list.
  for (let last = steps.at(-1); last; last = steps.at(-1)) steps.push(goBack(last));
  expect(steps.map(viewsOf)).toEqual([
    ["INVENTORY", "PRODUCTS"],
    ["INVENTORY"],
    ["APPS", "SALES"],
    ["APPS"],
    undefined,
  ]);
  // `canPop` sees only the active tab: false at the start of the inventory, though a back press
  // there still leads home.
  expect([canPop(deeper), canPop(inventory)]).toEqual([true, false]);
});

const owner = "tenant-1:user-1";
/**
 * A fixed clock lets the age limit be tested to the millisecond.
 */
const now = 1_800_000_000_000;
const hour = 3_600_000;
const isKnown = (view: string) => ["APPS", "SALES"].includes(view);
const state = pushEntry(selectTab(freshStack, "MORE", more), { view: "SALES", id: "7" });
const saved = savedStack(state, owner, now);
/**
 * Parses the text afresh on each call, so a change made for one case can't reach another.
 */
const changed = (change: (record: { state: Record<string, unknown> }) => void) => {
  const record = JSON.parse(saved);
  change(record);
  return JSON.stringify(record);
};

test("the way that was saved is there again", () => {
  // Exactly twelve hours is still accepted; the "too old" case below adds one millisecond and is
  // refused.
  expect(restoreMobileStack(saved, owner, now + 12 * hour, isKnown)).toEqual(state);
});

// A row that leaves out owner or time gets the valid ones from the defaults, so what its name says
// is the only reason for the refusal.
test.each<[string, string | null, string?, number?]>([
  ["nothing saved", null],
  ["no JSON", "{"],
  ["a list", "[]"],
  ["somebody else's", saved, "tenant-1:user-2"],
  ["too old", saved, owner, now + 12 * hour + 1],
  ["from the future", saved, owner, now - 1],
  ["another format", changed((record) => Object.assign(record, { v: 2 }))],
  ["no state", changed((record) => Object.assign(record, { state: null }))],
  ["a tab without a way", changed(({ state }) => Object.assign(state, { activeTab: "CAJA" }))],
  ["an empty way", changed(({ state }) => Object.assign(state, { stacks: { MORE: [] } }))],
  [
    "too long a way",
    changed(({ state }) =>
      Object.assign(state, { stacks: { MORE: Array.from({ length: 21 }, () => more) } }),
    ),
  ],
  [
    "a view that is gone",
    changed(({ state }) => Object.assign(state, { stacks: { MORE: [{ view: "OLD" }] } })),
  ],
  [
    "a wrong id",
    changed(({ state }) => Object.assign(state, { stacks: { MORE: [{ ...more, id: 7 }] } })),
  ],
])("a saved way is left alone: %s", (_case, text, asOwner = owner, at = now) => {
  expect(restoreMobileStack(text, asOwner, at, isKnown)).toBeNull();
});
