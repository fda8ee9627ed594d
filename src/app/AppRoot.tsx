import { isOtherBusinessDevice, maskForOtherBusiness } from "#access/deviceState/otherBusiness";
import { useBusinessKeyChoice } from "#access/deviceState/useBusinessKeyChoice";
import { useDeviceState } from "#access/deviceState/useDeviceState";
import { PasswordSetScreen } from "#access/passwords/PasswordSetScreen";
import { usePasswordMode } from "#access/passwords/usePasswordMode";
import { useRemoteAdmin } from "#access/remoteAdmin/useRemoteAdmin";
import { useSessionWatch } from "#access/session/useSessionWatch";
import type { User } from "#core/db/records/user";
import { Application } from "./Application";
import { useAuthManager } from "./auth/useAuthManager";
import { useForcedSignup } from "./auth/useForcedSignup";
import { isSaleInProgress, saleFinished } from "./boot/saleInProgress";
import { LoginGate } from "./LoginGate";
import { homeView } from "./lifecycle/currentView";
import { useAppDataLifecycle } from "./lifecycle/useAppDataLifecycle";
import { useViewHistory } from "./lifecycle/useViewHistory";
import { BootSplash } from "./widgets/BootSplash";

/** Decides which one screen is shown: the way in, or the application. */
export function AppRoot() {
  const auth = useAuthManager();
  const { currentUser, tenants, isRestored } = auth;
  const [, setView] = useViewHistory();
  const passwords = usePasswordMode();
  const terminal = useDeviceState();
  const { deviceState } = terminal;

  const isDeviceApproved = deviceState.status === "APPROVED";
  const remoteAdmin = useRemoteAdmin({
    isDeviceApproved,
    deviceTenantId: deviceState.tenantId,
    currentUserId: currentUser?.id ?? null,
    isReady: isRestored,
  });
  const mayOperate = isDeviceApproved || remoteAdmin.isActive;
  const isElsewhere = isOtherBusinessDevice(
    currentUser,
    deviceState,
    remoteAdmin.isActive,
    tenants,
  );
  /** The device as it counts for the signed-in person. */
  const ownDevice = isElsewhere ? maskForOtherBusiness(deviceState) : deviceState;

  const isForcedSignup = useForcedSignup(currentUser !== null, isRestored, auth.handleForceLogout);
  useBusinessKeyChoice({
    isSignedIn: currentUser !== null,
    currentStoreId: auth.currentTenantId,
    stores: tenants,
    isReady: isRestored,
    selectBusiness: terminal.selectBusiness,
  });
  useAppDataLifecycle({ auth, device: ownDevice, mayOperate });
  useSessionWatch(mayOperate && !passwords.mode ? (currentUser?.id ?? null) : null, async () => {
    await saleFinished(); // nobody is thrown out in the middle of a ticket
    auth.handleForceLogout();
  });

  async function login(user: User): Promise<void> {
    await auth.handleLoginSuccess(user, setView);
  }

  async function logout(): Promise<void> {
    await remoteAdmin.flush();
    if (auth.handleLogout(isSaleInProgress(), null)) setView(homeView);
  }

  if (passwords.mode) {
    return (
      <PasswordSetScreen
        mode={passwords.mode}
        onSuccess={() => {
          passwords.finish();
          auth.handleForceLogout();
        }}
      />
    );
  }
  const isEntering = remoteAdmin.isActive && !currentUser;
  if (auth.isInitializing || terminal.isTerminalChecking || isEntering) return <BootSplash />;
  if (!mayOperate || isForcedSignup || !currentUser) {
    return (
      <LoginGate
        terminal={terminal}
        remoteAdmin={remoteAdmin}
        onLoginSuccess={login}
        forceSignup={isForcedSignup}
      />
    );
  }
  return <Application auth={auth} user={currentUser} device={ownDevice} logout={logout} />;
}
