import type { ReactNode } from "react";
import { useSession } from "#app/session";
import { useFormFactor } from "#app/widgets/formFactor";
import { isWaiterDevice } from "#core/device/deviceState";
import { AdminCenter } from "../desktop/AdminCenter";
import { ClassicLauncher } from "../desktop/ClassicLauncher";
import type { ViewContext } from "../views/viewContext";
import { useLayoutMode } from "../widgets/layoutMode";
import { AdminDashboard } from "./AdminDashboard";
import styles from "./HomeSwitcher.module.css";
import { MoreScreen } from "./MoreScreen";
import { PhoneHome } from "./PhoneHome";
import { SuperAdminBanner } from "./SuperAdminBanner";

interface HomeSwitcherProps {
  context: ViewContext;
  notifications: ReactNode;
  /** The state of the connection, where no shell around the home shows it. */
  connection?: ReactNode;
  /** A phone's last tab lists every module. */
  showsAllApps?: boolean;
  onOpenAllApps?: () => void;
}

/** The home that fits the device and the person. */
export function HomeSwitcher(props: HomeSwitcherProps) {
  const { context, notifications, connection, showsAllApps, onOpenAllApps = () => {} } = props;
  const { user } = useSession();
  const { formFactor } = useFormFactor();
  const layoutMode = useLayoutMode();
  const banner = <SuperAdminBanner context={context} />;

  if (formFactor === "PHONE") {
    // A waiter's device gets no sales: figures of the business would all be zero there.
    const seesBusiness = user.role === "ADMIN" && !isWaiterDevice();
    const PersonalHome = seesBusiness ? AdminDashboard : PhoneHome;
    return (
      <>
        {banner}
        {showsAllApps ? (
          <MoreScreen context={context} />
        ) : (
          <PersonalHome
            context={context}
            notifications={notifications}
            onOpenApps={onOpenAllApps}
          />
        )}
      </>
    );
  }

  const DesktopHome = layoutMode === "classic" ? ClassicLauncher : AdminCenter;
  return (
    <div className={styles.home}>
      {banner}
      <DesktopHome
        context={context}
        status={
          <>
            {connection}
            {notifications}
          </>
        }
      />
    </div>
  );
}
