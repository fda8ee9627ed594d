/** Answers true when it holds a change of the view back; it may call `proceed` later. */
export type NavigationGuard = (proceed: () => void) => boolean;

let current: NavigationGuard | null = null;

/** Lets a screen ask before it is left. There is one for the whole page; the answer takes it away again. */
export function setNavigationGuard(guard: NavigationGuard): () => void {
  current = guard;
  return () => {
    if (current === guard) current = null;
  };
}

/** Runs the change now, unless a screen holds it back. Answers whether it ran. */
export function guardNavigation(change: () => void): boolean {
  if (current?.(change)) return false;
  change();
  return true;
}
