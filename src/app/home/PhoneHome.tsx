import type { ReactNode } from "react";
import type { ViewContext } from "../views/viewContext";
import styles from "./Home.module.css";
import { HomeGreeting } from "./HomeGreeting";
import { QuickAccessSection } from "./QuickAccessSection";
import { quickAccessItems, usableApps } from "./usableApps";

interface PhoneHomeProps {
  context: ViewContext;
  notifications: ReactNode;
  onOpenApps: () => void;
}

/** The phone of everybody who isn't the administrator: his everyday work, one touch away. */
export function PhoneHome({ context, notifications, onOpenApps }: PhoneHomeProps) {
  const { currentUser: user, currentTenant: store, onNavigate } = context;
  return (
    <div className={styles.home}>
      <HomeGreeting user={user} store={store} notifications={notifications} />
      <QuickAccessSection
        items={quickAccessItems(user, usableApps(user, store))}
        isLarge
        onOpenModule={onNavigate}
        onOpenApps={onOpenApps}
      />
    </div>
  );
}
