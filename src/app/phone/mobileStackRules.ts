// Where somebody is on a phone or tablet: each tab remembers its own way.

/** `APPS` is the home. */
export interface StackEntry {
  readonly view: string;
  readonly screen?: string;
  readonly id?: string;
}

export interface StackState {
  readonly activeTab: string;
  /** The way of each tab that was opened; its last entry is the one on the screen. */
  readonly stacks: Readonly<Record<string, readonly StackEntry[]>>;
}

export const homeEntry: StackEntry = { view: "APPS" };

export const freshStack: StackState = { activeTab: "HOME", stacks: { HOME: [homeEntry] } };

const longestStack = 20;

const activeStack = ({ activeTab, stacks }: StackState): readonly StackEntry[] =>
  stacks[activeTab] ?? [];

export const currentEntry = (state: StackState): StackEntry =>
  activeStack(state).at(-1) ?? homeEntry;

export const canPop = (state: StackState): boolean => activeStack(state).length > 1;

const withActiveStack = (state: StackState, stack: readonly StackEntry[]): StackState => ({
  ...state,
  stacks: { ...state.stacks, [state.activeTab]: stack },
});

/** One step further. The oldest steps are forgotten, never the first one. */
export function pushEntry(state: StackState, { view, screen, id }: StackEntry): StackState {
  const last = currentEntry(state);
  if (last.view === view && last.screen === screen && last.id === id) return state;
  const entry = { view, ...(screen && { screen }), ...(id && { id }) };
  const [root = homeEntry, ...steps] = activeStack(state);
  return withActiveStack(state, [root, ...steps.slice(-(longestStack - 2)), entry]);
}

/** Somebody came to the view by another way: back to it where the tab's way led through it, else one step further. */
export function followView(state: StackState, view: string): StackState {
  const stack = activeStack(state);
  const index = stack.findLastIndex((entry) => entry.view === view);
  if (index === stack.length - 1 && index >= 0) return state;
  if (index >= 0) return withActiveStack(state, stack.slice(0, index + 1));
  if (view !== homeEntry.view) return pushEntry(state, { view });
  return { activeTab: "HOME", stacks: { ...state.stacks, HOME: [homeEntry] } }; // it has a tab of its own
}

/** Another tab is where it was left; the same one goes back to its start. */
export function selectTab(state: StackState, tab: string, root: StackEntry): StackState {
  const [start = root, ...steps] = state.stacks[tab] ?? [];
  const stack = tab === state.activeTab ? [start] : [start, ...steps];
  return withActiveStack({ ...state, activeTab: tab }, stack);
}

/** Where a back press leads; null: out of the application. */
export function goBack(state: StackState): StackState | null {
  if (canPop(state)) return withActiveStack(state, activeStack(state).slice(0, -1));
  const isHome = state.activeTab === "HOME" || !state.stacks.HOME?.length;
  return isHome ? null : { ...state, activeTab: "HOME" };
}

const longestAbsenceMs = 12 * 60 * 60 * 1000;

/** The owner is the store with the person: nobody continues where somebody else was. */
export const savedStack = (state: StackState, owner: string, now: number): string =>
  JSON.stringify({ v: 1, owner, savedAt: now, state });

/** What was saved, if it is this owner's, recent, and every view in it is known; else null. */
export function restoreMobileStack(
  saved: string | null,
  owner: string,
  now: number,
  isKnownView: (view: string) => boolean,
): StackState | null {
  const { v, owner: savedOwner, savedAt, state } = parseObject(saved);
  const age = typeof savedAt === "number" ? now - savedAt : Number.NaN;
  if (v !== 1 || savedOwner !== owner || !(age >= 0 && age <= longestAbsenceMs)) return null;

  const { activeTab, stacks } = membersOf(state);
  const parsed = Object.entries(membersOf(stacks)).map(
    ([tab, stack]) => [tab, isName(tab) ? parseStack(stack, isKnownView) : null] as const,
  );
  if (!isName(activeTab) || !parsed.some(([tab]) => tab === activeTab)) return null;
  if (parsed.some(([, stack]) => stack === null)) return null;
  return { activeTab, stacks: Object.fromEntries(parsed) as StackState["stacks"] };
}

function parseStack(
  stack: unknown,
  isKnownView: (view: string) => boolean,
): readonly StackEntry[] | null {
  if (!Array.isArray(stack) || stack.length === 0 || stack.length > longestStack) return null;
  const entries = stack.map((entry: unknown): StackEntry | null => {
    const { view, screen, id } = membersOf(entry);
    if (typeof view !== "string" || !isKnownView(view)) return null;
    if (![screen, id].every((name) => name === undefined || isName(name))) return null;
    return { view, ...(isName(screen) && { screen }), ...(isName(id) && { id }) };
  });
  return entries.every((entry) => entry !== null) ? entries : null;
}

const isName = (value: unknown): value is string =>
  typeof value === "string" && value.length >= 1 && value.length <= 80;

function parseObject(text: string | null): Readonly<Record<string, unknown>> {
  try {
    return membersOf(JSON.parse(text ?? "null"));
  } catch {
    return {};
  }
}

const membersOf = (value: unknown): Readonly<Record<string, unknown>> =>
  typeof value === "object" && value !== null && !Array.isArray(value)
    ? (value as Record<string, unknown>)
    : {};
