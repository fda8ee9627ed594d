import type { ReactNode } from "react";
import { useSession } from "#app/session";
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
  const { user, store } = useSession();
  return (
    <div className={styles.home}>
      <HomeGreeting notifications={notifications} />
      <QuickAccessSection
        items={quickAccessItems(user, usableApps(user, store))}
        isLarge
        onOpenModule={context.onNavigate}
        onOpenApps={onOpenApps}
      />
    </div>
  );
}
