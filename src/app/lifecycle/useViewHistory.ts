import { useEffect, useEffectEvent, useState } from "react";
import { homeView, readCurrentView, writeCurrentView } from "./currentView";
import { guardNavigation } from "./navigationGuard";

type ViewChange = string | ((current: string) => string);

/** The open view. It survives a reload, and the browser's back button moves between views. */
export function useViewHistory(): readonly [string, (change: ViewChange) => void] {
  const [view, setView] = useState(() => recordedView(history.state) ?? readCurrentView());

  useEffect(() => {
    writeCurrentView(view);
    const recorded = recordedView(history.state);
    if (recorded === null) history.replaceState({ ...history.state, view }, "");
    else if (recorded !== view) history.pushState({ ...history.state, view }, "");
  }, [view]);

  const goTo = useEffectEvent((state: unknown) => {
    const target = recordedView(state) ?? homeView;
    if (target === view) return;
    // Held back: the history stays on the screen that the person didn't leave.
    if (!guardNavigation(() => setView(target))) {
      history.pushState({ ...history.state, view }, "");
    }
  });
  useEffect(() => {
    const over = new AbortController();
    window.addEventListener("popstate", (event) => goTo(event.state), over);
    return () => over.abort();
  }, []);

  function changeView(change: ViewChange): void {
    const next = typeof change === "function" ? change(view) : change;
    if (next !== view) guardNavigation(() => setView(next));
  }

  return [view, changeView];
}

/** The view that an entry of the browser's history stands for; null for one that the application hasn't taken yet. */
const recordedView = (state: unknown): string | null => {
  const { view } = (state ?? {}) as { readonly view?: unknown };
  return typeof view === "string" ? view : null;
};
