/*
 * Draws the frame around the open screen and keeps no position of its own: the stack passed in
 * says where the person is. The stack's current entry decides the title, the back arrow, whether
 * the header shows and the key of the content area. The tabs follow from the role, the mode and
 * what the user may open. Tab presses and the arrow go back into the stack, whose new state then
 * renders the frame again.
 */
import { ArrowLeft } from "lucide-react";
import type { ReactNode } from "react";
import { useSession } from "#app/session";
import { useFormFactor } from "#app/widgets/formFactor";
import { IconButton } from "#app/widgets/IconButton";
import { ShellHeaderContext } from "#app/widgets/ShellHeaderContext";
import { ToastHost } from "#app/widgets/ToastHost";
import { isWaiterDevice } from "#core/device/deviceState";
import { OfflineBanner } from "../sync/OfflineBanner";
import { canOpenView } from "../views/canOpenView";
import { moduleRegistry } from "../views/moduleRegistry";
import styles from "./MobileShell.module.css";
import { canPop, currentEntry, type StackState } from "./mobileStackRules";
import { type MobileTab, mobileTabsFor, type ShellMode } from "./mobileTabs";
import { PhoneWelcome } from "./PhoneWelcome";
import type { MobileStack } from "./useMobileStack";

interface MobileShellProps {
  mode: ShellMode;
  stack: MobileStack;
  /** What the header holds at its end. */
  action: ReactNode;
  children: ReactNode;
}

/** The frame of a phone or an Android tablet: tabs, a title with the way back, and the open screen. */
export function MobileShell({ mode, stack, action, children }: MobileShellProps) {
  const { user, storeId } = useSession();
  const { state, back, selectTab } = stack;
  const tabs = mobileTabsFor(user.role, mode, (view) => canOpenView(view, user));
  // The empty defaults keep the key of `main` readable: `{ view: "SALES", id: "7" }` in the home
  // tab gives "HOME:SALES::7". When any of the four parts changes, React mounts the content anew,
  // so local state of one place doesn't leak into the next.
  const { view, screen = "", id = "" } = currentEntry(state);
  const title = titleOf(state, tabs);
  // Counts steps within the active tab only. At the start of another tab there is no arrow,
  // although the stack's `back` can still lead to the home tab.
  const canGoBack = canPop(state);

  // The phone's home greets by itself, and the counter needs the whole height of a tablet.
  const isHomeRoot = state.activeTab === "HOME" && !canGoBack;
  const { isKeyboardUp } = useFormFactor();
  // On a tablet the view alone decides, so the counter has no arrow even with steps beneath it. A
  // hidden header still leaves its title to screen readers, and the children receive null as
  // header context.
  const hidesHeader = mode === "PHONE" ? isHomeRoot : view === "POS";

  return (
    <div data-shell-mode={mode} className={styles.shell}>
      <nav aria-label="Secciones" className={styles.tabs} hidden={mode === "PHONE" && isKeyboardUp}>
        {tabs.map((tab) => (
          <button
            key={tab.id}
            type="button"
            aria-current={tab.id === state.activeTab ? "page" : undefined}
            className={styles.tab}
            onClick={() => selectTab(tab.id, tab.root)}
          >
            <tab.icon size={24} />
            {tab.label}
          </button>
        ))}
      </nav>
      <div className={styles.main}>
        <header className={styles.header}>
          {hidesHeader ? (
            <h1 className="visually-hidden">{title}</h1>
          ) : (
            <div className={styles.bar}>
              {canGoBack && <IconButton icon={ArrowLeft} label="Volver" onClick={back} />}
              <h1 className={styles.title}>{title}</h1>
              {action}
            </div>
          )}
        </header>
        <OfflineBanner storeId={storeId} />
        <main key={`${state.activeTab}:${view}:${screen}:${id}`} className={styles.content}>
          <ShellHeaderContext value={hidesHeader ? null : { title, canGoBack }}>
            {children}
          </ShellHeaderContext>
        </main>
      </div>
      {/* It tells of what managers do. Waiters take orders. */}
      {mode === "PHONE" && !isWaiterDevice() && <PhoneWelcome />}
      <ToastHost />
    </div>
  );
}

/**
 * A tab standing at its start gives its own label, other places the label of their module. In the
 * tab "MORE", its start reads "Más", while a module opened from there reads as that module does.
 */
function titleOf(state: StackState, tabs: readonly MobileTab[]): string {
  const { view, screen } = currentEntry(state);
  const tab = tabs.find(({ id }) => id === state.activeTab);
  // The view isn't enough here: the home tab and the "MORE" tab both start in "APPS" and differ
  // only by `screen`.
  if (tab && tab.root.view === view && tab.root.screen === screen) return tab.label;
  if (view === "APPS") return screen === "MORE" ? "Más" : "Inicio";
  // Also covers a view without a registry entry: the open tab's label stands in, and "Inicio" if
  // that tab isn't among those offered.
  return moduleRegistry.get(view)?.label ?? tab?.label ?? "Inicio";
}
