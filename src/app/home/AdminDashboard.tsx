import { type ReactNode, useEffect, useMemo, useState } from "react";
import { noBillingNotices } from "#access/notifications/storeNoticeRules";
import { storeGroupOf } from "#admin/stores/storeScopeRules";
import { useSession } from "#app/session";
import { certificateEnd } from "#einvoice/certificateEndRules";
import type { ViewId } from "../accessRules/viewRules";
import type { ViewContext } from "../views/viewContext";
import styles from "./Home.module.css";
import { HomeGreeting } from "./HomeGreeting";
import { QuickAccessSection } from "./QuickAccessSection";
import { ReviewSection } from "./ReviewSection";
import { reviewItems } from "./reviewRules";
import { todayVsYesterday } from "./salesTodayRules";
import { TodaySalesCard } from "./TodaySalesCard";
import { openableViews, quickAccessItems, usableApps } from "./usableApps";
import { useHomeStats } from "./useHomeStats";

interface AdminDashboardProps {
  context: ViewContext;
  notifications: ReactNode;
  onOpenApps: () => void;
}

/** How the business stands, on its administrator's phone. */
export function AdminDashboard({ context, notifications, onOpenApps }: AdminDashboardProps) {
  const { user, store, storeId, stores } = useSession();
  const { sales, products, onNavigate } = context;
  const isReady = context.isReady && context.hasRecentSales;
  const now = useClock(60_000);
  const today = useMemo(() => todayVsYesterday(sales, now), [sales, now]);
  const stats = useHomeStats(store, sales, products, now);
  const apps = usableApps(user, store);
  const openable = openableViews(apps);
  const opener = (view: ViewId) => (openable.has(view) ? () => onNavigate(view) : undefined);

  return (
    <div className={styles.home}>
      <HomeGreeting notifications={notifications} onOpenStores={opener("MANAGE_STORES")} />
      <TodaySalesCard today={isReady ? today : null} onOpenSales={opener("SALES")} />
      <QuickAccessSection
        items={quickAccessItems(user, apps)}
        onOpenModule={onNavigate}
        onOpenApps={onOpenApps}
      />
      <ReviewSection
        items={
          isReady && stats
            ? reviewItems(
                stats,
                certificateEnd(store, now.getTime()),
                noBillingNotices({ openStoreId: storeId, stores: storeGroupOf(storeId, stores) }),
              )
            : null
        }
        openable={openable}
        onOpenModule={onNavigate}
      />
      <p className={styles.footer}>Para cobrar usa una caja</p>
    </div>
  );
}

function useClock(everyMs: number): Date {
  const [now, setNow] = useState(() => new Date());
  useEffect(() => {
    const timer = setInterval(() => setNow(new Date()), everyMs);
    return () => clearInterval(timer);
  }, [everyMs]);
  return now;
}
