/** Answers true when it holds a change of the view back; it may call `proceed` later. */
export type NavigationGuard = (proceed: () => void) => boolean;

const guards: NavigationGuard[] = [];

/** Lets a part of the page ask before it is left. The answer takes the guard away again. */
export function setNavigationGuard(guard: NavigationGuard): () => void {
  guards.push(guard);
  return () => {
    const index = guards.indexOf(guard);
    if (index >= 0) guards.splice(index, 1);
  };
}

/** Runs the change now, unless something holds it back: then each asks in its turn. Answers whether it ran. */
export const guardNavigation = (change: () => void): boolean =>
  askEach([...guards].reverse(), change);

function askEach([guard, ...others]: readonly NavigationGuard[], change: () => void): boolean {
  const goOn = () => askEach(others, change);
  if (guard) return !guard(goOn) && goOn();
  change();
  return true;
}
