import { useEffect, useEffectEvent, useState } from "react";
import { minimizeApp, onBackButton } from "#app/host/androidDevice";
import { isAndroidShell } from "#app/host/nativeHost";
import { popBackHandler, useBackClose } from "#app/widgets/backClose";
import { readStored, removeStored, writeStored } from "#core/device/browserStorage";
import type { ViewId } from "../accessRules/viewRules";
import { moduleRegistry } from "../views/moduleRegistry";
import {
  currentEntry,
  followView,
  freshStack,
  goBack,
  homeEntry,
  restoreMobileStack,
  type StackEntry,
  type StackState,
  savedStack,
  selectTab,
} from "./mobileStackRules";

const storageKey = "zelto_mobile_stack"; // already saved on devices

/** The Android application is closed and opened again many times a day; a browser's tab keeps its own way. */
const area = () => (isAndroidShell() ? "localStorage" : "sessionStorage");

/**
 * Where somebody is in each tab. `currentView` leads: what changes here asks for a view by `onNavigate`, and holds only
 * once that view is shown, since a screen with unsaved changes may keep the person.
 */
export function useMobileStack(
  owner: string,
  currentView: string,
  onNavigate: (view: ViewId) => void,
) {
  const [start] = useState(() => {
    const isKnown = (view: string) => view === "APPS" || moduleRegistry.get(view) !== undefined;
    return restoreMobileStack(readStored(area(), storageKey), owner, Date.now(), isKnown);
  });
  const [{ state, planned }, setStack] = useState<{ state: StackState; planned?: StackState }>({
    state: followView(start ?? freshStack, currentView),
    ...(start && isAndroidShell() && { planned: start }),
  });

  if (currentEntry(state).view !== currentView) {
    const isPlanned = planned && currentEntry(planned).view === currentView;
    setStack({ state: isPlanned ? planned : followView(state, currentView) });
  }

  function change(next: StackState): void {
    const { view } = currentEntry(next);
    setStack(view === currentView ? { state: next } : { state, planned: next });
    if (view !== currentView) onNavigate(view as ViewId);
  }

  function leaveEntry(): boolean {
    const next = goBack(state);
    if (next) change(next);
    return next !== null;
  }

  /** Answers false when there is nowhere to go back to. */
  const back = (): boolean => popBackHandler() || leaveEntry();

  // The history of a browser holds views, not tabs: a tab that shows the home's view would be left with the application.
  const isBesideHome = state.activeTab !== "HOME" && currentEntry(state).view === homeEntry.view;
  useBackClose(isBesideHome, leaveEntry);

  const goOnWhereLeft = useEffectEvent(() => {
    if (planned) onNavigate(currentEntry(planned).view as ViewId);
  });
  const pressBack = useEffectEvent(() => {
    if (!back()) minimizeApp();
  });
  useEffect(() => {
    goOnWhereLeft();
    return onBackButton(() => pressBack());
  }, []);

  useEffect(() => {
    writeStored(area(), storageKey, savedStack(state, owner, Date.now()));
  }, [state, owner]);
  useEffect(() => () => removeStored(area(), storageKey), []);

  return {
    state,
    back,
    selectTab: (tab: string, root: StackEntry) => change(selectTab(state, tab, root)),
  };
}

export type MobileStack = ReturnType<typeof useMobileStack>;
