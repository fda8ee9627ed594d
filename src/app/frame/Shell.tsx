import type { ReactNode } from "react";
import { NotificationBell } from "#access/notifications/NotificationBell";
import { isAndroidShell } from "#app/host/nativeHost";
import { useSession } from "#app/session";
import { useFormFactor } from "#app/widgets/formFactor";
import { ToastHost } from "#app/widgets/ToastHost";
import { DesktopModuleFrame } from "../desktop/DesktopModuleFrame";
import { HomeSwitcher } from "../home/HomeSwitcher";
import { MobileShell } from "../phone/MobileShell";
import { currentEntry } from "../phone/mobileStackRules";
import { moreTab, type ShellMode, shellModeFor } from "../phone/mobileTabs";
import { useMobileStack } from "../phone/useMobileStack";
import { SyncBadge } from "../sync/SyncBadge";
import { ViewOutlet } from "../views/ViewOutlet";
import type { ViewContext } from "../views/viewContext";

interface ShellProps {
  currentView: string;
  context: ViewContext;
}

/** The frame that fits the device, with the home or the open module in it. */
export function Shell(props: ShellProps) {
  const { formFactor } = useFormFactor();
  const mode = shellModeFor(formFactor, isAndroidShell());
  return mode ? <TabbedShell {...props} mode={mode} /> : <DesktopShell {...props} />;
}

function DesktopShell({ currentView, context }: ShellProps) {
  const bell = <Bell context={context} />;
  const { storeId } = useSession();
  const connection = <SyncBadge storeId={storeId} />;
  return (
    <>
      {currentView === "APPS" ? (
        <HomeSwitcher context={context} notifications={bell} connection={connection} />
      ) : (
        <DesktopModuleFrame
          currentView={currentView}
          context={context}
          status={
            <>
              {connection}
              {bell}
            </>
          }
        >
          <ViewOutlet currentView={currentView} context={context} />
        </DesktopModuleFrame>
      )}
      <ToastHost />
    </>
  );
}

function TabbedShell({ currentView, context, mode }: ShellProps & { mode: ShellMode }) {
  const { user, storeId } = useSession();
  const stack = useMobileStack(`${storeId}:${user.id}`, currentView, context.onNavigate);
  const bell = <Bell context={context} />;
  return (
    <MobileShell mode={mode} stack={stack} action={bell}>
      {currentView === "APPS" ? (
        <HomeSwitcher
          context={context}
          notifications={mode === "PHONE" && bell} // a tablet's header has it already
          showsAllApps={currentEntry(stack.state).screen === moreTab.root.screen}
          onOpenAllApps={() => stack.selectTab(moreTab.id, moreTab.root)}
        />
      ) : (
        <ViewOutlet currentView={currentView} context={context} />
      )}
    </MobileShell>
  );
}

const Bell = ({ context }: { context: ViewContext }): ReactNode => (
  <NotificationBell onOpenModule={context.onNavigate} />
);
