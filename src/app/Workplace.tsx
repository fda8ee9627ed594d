import { LogOut } from "lucide-react";
import { useSession } from "./session";
import styles from "./Workplace.module.css";
import { ActionButton } from "./widgets/ActionButton";
import { BrandLogo } from "./widgets/BrandLogo";
import { useAction } from "./widgets/useAction";

/** The place of everything that people do here. */
export function Workplace() {
  const { user, store, logout } = useSession();
  const leave = useAction(logout);
  return (
    <main className={styles.page}>
      <BrandLogo size="lg" />
      <h1>{user.name}</h1>
      <p>{store?.tradeName || store?.businessName}</p>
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
