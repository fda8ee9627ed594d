/** Answers true when it holds a change back; it may call `proceed` later. */
export type NavigationGuard = (proceed: () => void) => boolean;

/** What is lost with the screen, or only with the workplace: when somebody signs out or goes to another store. */
export type HeldUntil = "SCREEN" | "WORKPLACE";

const guards: { readonly guard: NavigationGuard; readonly until: HeldUntil }[] = [];

/** Lets a part of the page ask before it is left. The answer takes the guard away again. */
export function setNavigationGuard(
  guard: NavigationGuard,
  until: HeldUntil = "SCREEN",
): () => void {
  const entry = { guard, until };
  guards.push(entry);
  return () => {
    const index = guards.indexOf(entry);
    if (index >= 0) guards.splice(index, 1);
  };
}

/** Runs the change now, unless something holds it back: then each asks in its turn. Answers whether it ran. */
export function guardNavigation(change: () => void, left: HeldUntil = "SCREEN"): boolean {
  const asked = guards.filter(({ until }) => left === "WORKPLACE" || until === "SCREEN");
  return askEach(asked.map(({ guard }) => guard).reverse(), change);
}

function askEach([guard, ...others]: readonly NavigationGuard[], change: () => void): boolean {
  const goOn = () => askEach(others, change);
  if (guard) return !guard(goOn) && goOn();
  change();
  return true;
}
