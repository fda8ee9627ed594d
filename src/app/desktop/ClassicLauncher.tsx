import { Lock } from "lucide-react";
import { useState } from "react";
import { useSession } from "#app/session";
import { cachedDeviceClass } from "#core/device/deviceState";
import { buildLauncherApps, type LauncherApp } from "../accessRules/launcherApps";
import { canOpenLauncherApp, filterAppsForTenant } from "../accessRules/launcherRules";
import type { ViewId } from "../accessRules/viewRules";
import type { DesktopHomeProps } from "./AdminCenter";
import frame from "./AdminCenter.module.css";
import styles from "./ClassicLauncher.module.css";
import { DesktopHeader } from "./DesktopHeader";
import { DesktopSidebar, type SidebarKey } from "./DesktopSidebar";

const viewOfItem: Readonly<Record<SidebarKey, ViewId>> = {
  home: "APPS",
  cash: "POS",
  inventory: "INVENTORY",
  commercial: "CRM",
  tax: "REPORTS",
  settings: "SETTINGS",
};

/** The other home of a computer: one tile for each module. */
export function ClassicLauncher({ context, onOpenAssistant, status }: DesktopHomeProps) {
  const { user, store } = useSession();
  const { onNavigate } = context;
  const [searchQuery, setSearchQuery] = useState("");
  const wanted = searchQuery.trim().toLowerCase();
  const allApps = buildLauncherApps({ ...context, hasOpenShift: context.currentShift !== null });
  const apps = filterAppsForTenant(allApps, user, store).filter((app) =>
    app.name.toLowerCase().includes(wanted),
  );
  const deviceClass = cachedDeviceClass();

  return (
    <div className={frame.page}>
      <DesktopSidebar
        onSelectItem={(key) => onNavigate(viewOfItem[key])}
        onOpenAssistant={onOpenAssistant}
        onLogout={context.onLogout}
      />
      <div className={frame.main}>
        <DesktopHeader searchQuery={searchQuery} onSearchChange={setSearchQuery} status={status} />
        <main className={frame.content}>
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
                  isAllowed={canOpenLauncherApp(app, user, deviceClass)}
                  onNavigate={onNavigate}
                />
              </li>
            ))}
          </ul>
          <p className={styles.footer}>Zelto · ERP/POS Multi-Tienda Retail Offline-First</p>
        </main>
      </div>
    </div>
  );
}

interface LauncherTileProps {
  app: LauncherApp;
  isAllowed: boolean;
  onNavigate: (view: ViewId) => void;
}

function LauncherTile({ app, isAllowed, onNavigate }: LauncherTileProps) {
  const { name, icon: Icon, action, targetView } = app;
  const content = (
    <>
      <span className={styles.icon}>
        <Icon size={28} />
      </span>
      {name}
    </>
  );
  if (!isAllowed) {
    return (
      <div
        className={styles.locked}
        title="Módulo no autorizado para este cajero. El administrador puede habilitarlo en Personal & Cajeros."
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
      onClick={() => {
        if (action) action();
        else if (targetView) onNavigate(targetView);
      }}
    >
      {content}
    </button>
  );
}
