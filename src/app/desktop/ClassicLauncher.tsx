/*
 * Shows the launcher apps as a flat grid of tiles inside HomeFrame. The list is built from the
 * context, reduced to what suits the user and store, and then narrowed by name. Apps that fail the
 * permission check stay visible as locked tiles. Clicks and the Enter key share one way of opening
 * an app, and both pass over locked ones.
 */
import { Lock } from "lucide-react";
import { useState } from "react";
import { waiterDeviceText } from "#admin/modules/modulePermissionRules";
import { useSession } from "#app/session";
import { CountBadge } from "#app/widgets/CountBadge";
import { cachedDeviceClass, isWaiterDevice } from "#core/device/deviceState";
import { buildLauncherApps, type LauncherApp } from "../accessRules/launcherApps";
import { canOpenLauncherApp, filterAppsForTenant } from "../accessRules/launcherRules";
import type { ViewId } from "../accessRules/viewRules";
import { canOpenView } from "../views/canOpenView";
import { moduleRegistry } from "../views/moduleRegistry";
import styles from "./ClassicLauncher.module.css";
import type { SidebarKey } from "./DesktopSidebar";
import { type DesktopHomeProps, HomeFrame } from "./HomeFrame";
import { useOverdueFiadosCount } from "./useOverdueFiadosCount";
import { useServiceOrderBadge } from "./useServiceOrderBadge";

/**
 * The sidebar has no sections to scroll to here, so each of its items opens a view instead. The
 * Record type makes a new SidebarKey fail to compile until it has a view.
 */
const viewOfItem: Readonly<Record<SidebarKey, ViewId>> = {
  home: "APPS",
  cash: "POS",
  inventory: "INVENTORY",
  commercial: "CRM",
  tax: "REPORTS",
  settings: "SETTINGS",
};

/** The other home of a computer: one tile for each module. */
export function ClassicLauncher(props: DesktopHomeProps) {
  const { context } = props;
  const { user, store } = useSession();
  const { onNavigate } = context;
  const [searchQuery, setSearchQuery] = useState("");
  const wanted = searchQuery.trim().toLowerCase();
  // The builder gets the whole context plus a plain flag for the shift, which is true for anything
  // but null.
  const allApps = buildLauncherApps({ ...context, hasOpenShift: context.currentShift !== null });
  const apps = filterAppsForTenant(allApps, user, store).filter((app) =>
    app.name.toLowerCase().includes(wanted),
  );
  const deviceClass = cachedDeviceClass();
  // Both rules must agree when the target view is registered: the launcher's own, which also
  // weighs the device, and that of the view. A target that moduleRegistry doesn't know is decided
  // by the launcher rule alone.
  const isAllowed = (app: LauncherApp) =>
    canOpenLauncherApp(app, user, deviceClass) &&
    (!moduleRegistry.get(app.targetView ?? "") || canOpenView(app.targetView ?? "", user));

  // An action wins over a target view, so an app that has both never navigates from here. An app
  // with neither does nothing.
  function open({ action, targetView }: LauncherApp): void {
    if (action) action();
    else if (targetView) onNavigate(targetView);
  }
  // The keys are app ids, and an app without an entry counts as 0. The hooks run on every render
  // whether or not their tiles are shown, because hooks can't be called conditionally.
  const waiting: Readonly<Record<string, number>> = {
    fiados: useOverdueFiadosCount(context),
    "service-orders": useServiceOrderBadge(),
  };

  return (
    <HomeFrame
      {...props}
      onSelectItem={(key) => onNavigate(viewOfItem[key])}
      searchQuery={searchQuery}
      onSearchChange={setSearchQuery}
      onSearchEnter={() => {
        // Skips locked apps: if the first match is locked and the second isn't, Enter opens the
        // second. With none allowed, nothing happens.
        const first = apps.find(isAllowed);
        if (first) open(first);
      }}
    >
      {apps.length === 0 && (
        <p role="status">
          {`No se encontraron módulos o aplicaciones con el término "${searchQuery}"`}
        </p>
      )}
      <ul className={styles.tiles}>
        {apps.map((app) => (
          <li key={app.id}>
            <LauncherTile
              app={app}
              isAllowed={isAllowed(app)}
              waiting={waiting[app.id] ?? 0}
              onOpen={() => open(app)}
            />
          </li>
        ))}
      </ul>
      <p className={styles.footer}>Zelto · ERP/POS Multi-Tienda Retail Offline-First</p>
    </HomeFrame>
  );
}

interface LauncherTileProps {
  app: LauncherApp;
  isAllowed: boolean;
  /** How much in there waits for somebody. */
  waiting: number;
  onOpen: () => void;
}

/**
 * A locked tile is a plain div without a click handler, so onOpen can't be reached from it. An
 * open tile gets a spoken label only when something waits, such as "Fiados: 1 pendiente" or
 * "Fiados: 3 pendientes". At 0 the label is undefined and the visible name serves.
 */
function LauncherTile({ app, isAllowed, waiting, onOpen }: LauncherTileProps) {
  const { name, icon: Icon } = app;
  const content = (
    <>
      <span className={styles.icon}>
        <Icon size={28} />
        <CountBadge count={waiting} />
      </span>
      {name}
    </>
  );
  if (!isAllowed) {
    return (
      <div
        className={styles.locked}
        title={
          isWaiterDevice()
            ? waiterDeviceText
            : "Módulo no autorizado para este cajero. El administrador puede habilitarlo en Personal & Cajeros."
        }
      >
        {content}
        <Lock size={16} className={styles.lock} />
      </div>
    );
  }
  return (
    <button
      type="button"
      className={styles.tile}
      aria-label={
        waiting > 0
          ? `${name}: ${waiting} ${waiting === 1 ? "pendiente" : "pendientes"}`
          : undefined
      }
      onClick={onOpen}
    >
      {content}
    </button>
  );
}
