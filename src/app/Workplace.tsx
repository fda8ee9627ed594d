import { useEffect } from "react";
import type { CashShift } from "#core/db/records/cashShift";
import type { User } from "#core/db/records/user";
import type { AuthManager } from "./auth/useAuthManager";
import { StoreWorkplace } from "./frame/StoreWorkplace";
import { SuperAdminShell } from "./frame/SuperAdminShell";
import type { ThisDevice } from "./frame/thisDevice";
import { dismissToast, getToasts } from "./widgets/toasts";

export interface WorkplaceProps {
  auth: AuthManager;
  user: User;
  device: ThisDevice;
  currentView: string;
  onNavigate: (view: string) => void;
  /** Signs the person out, unless he has something to finish first: `auth` says what. */
  onLogout: (hasActiveSale: boolean, currentShift: CashShift | null) => Promise<void>;
}

/** The place of everything that people do here. */
export function Workplace(props: WorkplaceProps) {
  const { auth, user, currentView, onLogout } = props;
  const storeId = auth.currentTenantId;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it runs once for each screen that is left.
  useEffect(() => dismissErrors, [currentView]);

  // The platform's owner stands in a business only when he went there.
  const isAtConsole = currentView === "SUPERADMIN" || storeId === user.tenantId;
  if (user.role === "SUPERADMIN" && isAtConsole) {
    return (
      <SuperAdminShell
        auth={auth}
        user={user}
        device={props.device}
        onNavigate={props.onNavigate}
        onLogout={() => void onLogout(false, null)}
      />
    );
  }
  return <StoreWorkplace key={`${storeId} ${user.id}`} {...props} />;
}

/** They are about the screen that somebody leaves, and would cover the buttons of the next one. */
function dismissErrors(): void {
  for (const { id, kind } of getToasts()) if (kind === "ERROR") dismissToast(id);
}
