import { Store } from "lucide-react";
import type { ReactNode } from "react";
import { useSession } from "#app/session";
import { workplaceDisplayName } from "#app/widgets/displayNameRules";
import styles from "./HomeGreeting.module.css";

interface HomeGreetingProps {
  notifications: ReactNode;
  /** Where the stores are managed. */
  onOpenStores?: (() => void) | undefined;
}

export function HomeGreeting({ notifications, onOpenStores }: HomeGreetingProps) {
  const { user, store } = useSession();
  const [firstName] = user.name.trim().split(/\s+/);
  const business = (
    <>
      <Store size={18} />
      <span>{workplaceDisplayName(store, "Mi negocio")}</span>
    </>
  );
  return (
    <header className={styles.greeting}>
      <div className={styles.texts}>
        <h1>{firstName ? `Hola, ${firstName}` : "Hola"}</h1>
        {onOpenStores ? (
          <button type="button" className={styles.business} onClick={onOpenStores}>
            {business}
          </button>
        ) : (
          <p className={styles.business}>{business}</p>
        )}
      </div>
      {notifications}
    </header>
  );
}
