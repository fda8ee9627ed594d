import { useEffect, useEffectEvent, useRef, useState } from "react";
import { canAdministerStore, storeRefusedText } from "#access/deviceState/storeAccessRules";
import { signOutHosted } from "#access/session/hostedSession";
import {
  clearLocalSession,
  createLocalSession,
  hasStoredSession,
} from "#access/session/localSession";
import { checkLogoutAllowed } from "#access/signIn/logoutRules";
import { demoBakeryId } from "#admin/demo/demoStoreIds";
import { isAdminUser } from "#admin/staff/roleRules";
import { localDb } from "#core/db/localDatabase";
import type { CashShift } from "#core/db/records/cashShift";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import { forgetCurrentView, writeCurrentView } from "../lifecycle/currentView";
import { forgetActiveStore, readActiveStore, writeActiveStore } from "./activeStore";
import { firstStoreOf, type RestoredAuth, restoreAuthState } from "./restoreAuthState";

const longestSplashMs = 3000;

interface LogoutWarning {
  readonly reason: "ACTIVE_SALE" | "OPEN_SHIFT";
  readonly shift: CashShift | null;
}

export type AuthManager = ReturnType<typeof useAuthManager>;

/** Who is signed in on this device, and for which store he works. */
export function useAuthManager() {
  const [currentUser, setCurrentUser] = useState<User | null>(null);
  const [tenants, setTenants] = useState<readonly Tenant[]>([]);
  const [currentTenantId, setCurrentTenantId] = useState(readActiveStore);
  const [isInitializing, setIsInitializing] = useState(true);
  const [isRestored, setIsRestored] = useState(false);
  const [logoutWarning, setLogoutWarning] = useState<LogoutWarning | null>(null);
  const hasChanged = useRef(false); // somebody signed in or out since the page was opened

  const applyRestored = useEffectEvent((restored: RestoredAuth) => {
    // It can take longer than the splash: whoever signed in meanwhile stays.
    if (hasChanged.current) return;
    setTenants(restored.tenants);
    setCurrentUser(restored.user);
    activateStore(restored.activeStoreId);
    if (!restored.user) void clearLocalSession();
  });
  useEffect(() => {
    // Whoever is signed in already must not be asked to sign in, however slow his computer is.
    const timer = hasStoredSession()
      ? undefined
      : setTimeout(() => setIsInitializing(false), longestSplashMs);
    restoreAuthState(readActiveStore())
      .then(applyRestored)
      .catch((error: unknown) => {
        console.error("Error inicializando autenticacion de inquilinos:", error);
      })
      .finally(() => {
        clearTimeout(timer);
        setIsInitializing(false);
        setIsRestored(true);
      });
    return () => clearTimeout(timer);
  }, []);

  function activateStore(storeId: TenantId): void {
    setCurrentTenantId(storeId);
    writeActiveStore(storeId);
  }

  async function reloadTenants(): Promise<readonly Tenant[]> {
    const reloaded = await localDb.tenants.toArray();
    setTenants(reloaded);
    return reloaded;
  }

  /** Answers the store in which the person works. */
  async function handleLoginSuccess(
    user: User,
    setView?: (view: string) => void,
  ): Promise<TenantId> {
    hasChanged.current = true;
    const view = user.role === "SUPERADMIN" ? "SUPERADMIN" : "APPS";
    writeCurrentView(view);
    setView?.(view);
    await createLocalSession(user.id);
    const storeId = firstStoreOf(user, await reloadTenants()) || currentTenantId;
    activateStore(storeId);
    setCurrentUser(user);
    return storeId;
  }

  /** Answers whether the person is out; else a warning says what to finish first. */
  function handleLogout(hasActiveSale: boolean, currentShift: CashShift | null): boolean {
    const decision = checkLogoutAllowed(hasActiveSale, currentShift, currentUser);
    if (decision.canLogout) signOut();
    else setLogoutWarning({ reason: decision.reason, shift: currentShift });
    return decision.canLogout;
  }

  function handleForceLogout(): void {
    setLogoutWarning(null);
    signOut();
  }

  function signOut(): void {
    hasChanged.current = true;
    signOutHosted();
    void clearLocalSession();
    setCurrentUser(null);
    forgetCurrentView();
    forgetActiveStore();
  }

  async function handleSelectTenant(storeId: TenantId): Promise<void> {
    if (!canAdministerStore(currentUser, storeId, await reloadTenants())) {
      throw new Error(storeRefusedText);
    }
    activateStore(storeId);
  }

  /** Takes over what changed about the signed-in person. */
  async function refreshCurrentUser(): Promise<void> {
    if (!currentUser) return;
    const stored = await localDb.users.get(currentUser.id);
    if (stored) setCurrentUser((current) => (current?.id === stored.id ? stored : current));
  }

  return {
    currentUser,
    tenants,
    currentTenantId,
    currentTenant: tenants.find(({ id }) => id === currentTenantId) ?? tenants[0],
    /** The splash covers the screen. */
    isInitializing,
    /** It is known who was signed in when the page was opened. */
    isRestored,
    isAdmin: isAdminUser(currentUser),
    isReadOnly: currentUser?.role === "SUPERADMIN" && currentTenantId !== demoBakeryId,
    showActiveSaleLogoutWarning: logoutWarning?.reason === "ACTIVE_SALE",
    /** The drawer that somebody has to close before he leaves. */
    shiftToEnd: logoutWarning?.reason === "OPEN_SHIFT" ? logoutWarning.shift : null,
    hideLogoutWarning: () => setLogoutWarning(null),
    reloadTenants,
    handleLoginSuccess,
    handleLogout,
    handleForceLogout,
    handleSelectTenant,
    refreshCurrentUser,
  };
}
