import { LogOut } from "lucide-react";
import type { CashShift } from "#core/db/records/cashShift";
import type { User } from "#core/db/records/user";
import type { AuthManager } from "./auth/useAuthManager";
import type { ThisDevice } from "./frame/thisDevice";
import styles from "./Workplace.module.css";
import { ActionButton } from "./widgets/ActionButton";
import { BrandLogo } from "./widgets/BrandLogo";
import { useAction } from "./widgets/useAction";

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
export function Workplace({ auth, user, onLogout }: WorkplaceProps) {
  const { currentTenant } = auth;
  const leave = useAction(() => onLogout(false, null));
  return (
    <main className={styles.page}>
      <BrandLogo size="lg" />
      <h1>{user.name}</h1>
      <p>{currentTenant?.tradeName || currentTenant?.businessName}</p>
      <ActionButton
        label="Cerrar sesión"
        icon={LogOut}
        variant="secondary"
        isBusy={leave.isRunning}
        onClick={() => void leave.run()}
      />
    </main>
  );
}
