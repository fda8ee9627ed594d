import { isOtherBusinessDevice, maskForOtherBusiness } from "#access/deviceState/otherBusiness";
import { useBusinessKeyChoice } from "#access/deviceState/useBusinessKeyChoice";
import { useDeviceState } from "#access/deviceState/useDeviceState";
import { usePasswordMode } from "#access/passwords/usePasswordMode";
import { useRemoteAdmin } from "#access/remoteAdmin/useRemoteAdmin";
import { useSessionWatch } from "#access/session/useSessionWatch";
import type { CashShift } from "#core/db/records/cashShift";
import type { User } from "#core/db/records/user";
import { useAuthManager } from "./auth/useAuthManager";
import { useForcedSignup } from "./auth/useForcedSignup";
import { saleFinished } from "./boot/saleInProgress";
import type { ThisDevice } from "./frame/thisDevice";
import { LazyBusiness } from "./LazyBusiness";
import { LoginGate } from "./LoginGate";
import { gatePages } from "./laterParts";
import { homeView } from "./lifecycle/currentView";
import { useViewHistory } from "./lifecycle/useViewHistory";
import { LazyPage } from "./views/LazyPage";
import { BootSplash } from "./widgets/BootSplash";

/** Decides which one screen is shown: the way in, or the application. */
export function AppRoot() {
  const auth = useAuthManager();
  const { currentUser, tenants, isRestored } = auth;
  const [view, setView] = useViewHistory();
  const passwords = usePasswordMode();
  const terminal = useDeviceState();
  const { deviceState } = terminal;

  const isDeviceApproved = deviceState.status === "APPROVED";
  const remoteAdmin = useRemoteAdmin({
    isDeviceApproved,
    deviceTenantId: deviceState.tenantId,
    currentUserId: currentUser?.id ?? null,
    isReady: isRestored,
    onDismissed: auth.handleForceLogout,
  });
  const mayOperate = isDeviceApproved || remoteAdmin.isActive;
  const isOtherBusiness = isOtherBusinessDevice(
    currentUser,
    deviceState,
    remoteAdmin.isActive,
    tenants,
  );

  const isForcedSignup = useForcedSignup(currentUser !== null, isRestored, auth.handleForceLogout);
  const businessId = useBusinessKeyChoice({
    isSignedIn: currentUser !== null,
    currentStoreId: auth.currentTenantId,
    stores: tenants,
    isReady: isRestored,
    selectBusiness: terminal.selectBusiness,
  });
  const device: ThisDevice = {
    state: isOtherBusiness ? maskForOtherBusiness(deviceState) : deviceState,
    isOtherBusiness,
    businessId,
    registration: terminal,
  };
  useSessionWatch({
    userId: mayOperate && !passwords.mode ? (currentUser?.id ?? null) : null,
    storeId: auth.currentTenantId,
    deviceBusinessId: deviceState.businessId,
    whenIdle: saleFinished,
    onExpire: auth.handleForceLogout,
  });

  async function login(user: User): Promise<void> {
    await auth.handleLoginSuccess(user, setView);
  }

  async function logout(hasActiveSale: boolean, currentShift: CashShift | null): Promise<void> {
    if (auth.handleLogout(hasActiveSale, currentShift)) setView(homeView);
  }

  function leavePasswords(): void {
    passwords.finish();
    auth.handleForceLogout();
  }

  const isEntering = remoteAdmin.isActive && !currentUser;
  const isStarting = auth.isInitializing || terminal.isTerminalChecking || isEntering;
  const isGateOpen = mayOperate && !isForcedSignup && !isStarting && !passwords.mode;
  const workplace =
    isGateOpen && currentUser
      ? {
          auth,
          user: currentUser,
          device,
          currentView: view,
          onNavigate: setView,
          onLogout: logout,
        }
      : null;

  function entrance() {
    if (passwords.mode) {
      const { mode } = passwords;
      return <LazyPage part={gatePages.passwordSet} mode={mode} onFinished={leavePasswords} />;
    }
    if (isStarting) return <BootSplash />;
    return (
      <LoginGate
        terminal={terminal}
        remoteAdmin={remoteAdmin}
        onLoginSuccess={login}
        forceSignup={isForcedSignup}
      />
    );
  }

  return (
    <>
      {!workplace && entrance()}
      <LazyBusiness
        auth={auth}
        device={device.state}
        mayOperate={mayOperate}
        workplace={workplace}
        sendRemoteWork={remoteAdmin.isActive ? remoteAdmin.flush : null}
      />
    </>
  );
}
