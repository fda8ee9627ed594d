import { useEffect, useEffectEvent, useRef, useState } from "react";
import { countOpenOverlays, onOverlayOpened, popBackHandler } from "#app/widgets/backClose";
import { guardNavigation } from "#app/widgets/navigationGuard";
import { homeView, readCurrentView, writeCurrentView } from "./currentView";

type ViewChange = string | ((current: string) => string);

/**
 * The open view. It survives a reload, and the browser's back button closes what lies over it and then moves between
 * views. An overlay gets its entry in the history when it opens: browsers pass over those that a page adds while the
 * person goes back.
 */
export function useViewHistory(): readonly [string, (change: ViewChange) => void] {
  const [view, setView] = useState(() => recordedView(history.state) ?? readCurrentView());
  const shown = useRef(view); // whoever waits for something may call a `changeView` of an earlier screen
  const overlaysHere = useRef(0);

  function show(next: string): void {
    shown.current = next;
    setView(next);
  }

  /** Adds what the history lacks. Entries of overlays that closed by themselves stay for the next ones. */
  const record = useEffectEvent(() => {
    const recorded = recordedView(history.state);
    const entry = { ...history.state, view, overlays: 0 };
    if (recorded === null) history.replaceState(entry, "");
    else if (recorded !== view) history.pushState(entry, "");
    const overlays = countOpenOverlays();
    if (recordedOverlays(history.state) < overlays) history.pushState({ ...entry, overlays }, "");
    overlaysHere.current = recordedOverlays(history.state);
  });
  useEffect(() => {
    writeCurrentView(view);
    record();
  }, [view]);
  useEffect(() => onOverlayOpened(() => record()), []);

  const goTo = useEffectEvent((state: unknown) => {
    const target = recordedView(state) ?? homeView;
    const overlays = target === view ? recordedOverlays(state) : 0;
    const isForward = target === view && overlays >= overlaysHere.current;
    overlaysHere.current = recordedOverlays(state);
    if (isForward) return;
    if (countOpenOverlays() > overlays) {
      popBackHandler();
      record();
    } else if (target === view) {
      history.back(); // the overlay of that entry had closed already: the press is for what comes before
    } else if (!guardNavigation(() => show(target))) {
      record(); // held back: the history stays on the screen that the person didn't leave
    }
  });
  useEffect(() => {
    const over = new AbortController();
    window.addEventListener("popstate", (event) => goTo(event.state), over);
    return () => over.abort();
  }, []);

  function changeView(change: ViewChange): void {
    const next = typeof change === "function" ? change(shown.current) : change;
    if (next !== shown.current) guardNavigation(() => show(next));
  }

  return [view, changeView];
}

/** The view that an entry of the browser's history stands for; null for one that the application hasn't taken yet. */
const recordedView = (state: unknown): string | null => {
  const { view } = (state ?? {}) as { readonly view?: unknown };
  return typeof view === "string" ? view : null;
};

/** How many overlays lay over the view when the entry was added. */
const recordedOverlays = (state: unknown): number => {
  const { overlays } = (state ?? {}) as { readonly overlays?: unknown };
  return typeof overlays === "number" ? overlays : 0;
};
