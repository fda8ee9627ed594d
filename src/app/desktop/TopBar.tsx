/*
 * Shows where the user is inside an open module, with a way back to the apps, the status and the
 * user menu. The till's state appears only in the point of sale. Navigation and logout go through
 * the context, while the person and the store come from the session.
 */
import { Lock } from "lucide-react";
import type { ReactNode } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { BrandLogo } from "#app/widgets/BrandLogo";
import { workplaceDisplayName } from "#app/widgets/displayNameRules";
import { StatusBadge } from "#app/widgets/StatusBadge";
import type { ViewContext } from "../views/viewContext";
import styles from "./TopBar.module.css";
import { topBarTitle } from "./topBarTitles";
import { UserMenu } from "./UserMenu";

interface TopBarProps {
  /**
   * Compared with "POS" to show the till's state, and turned into the visible title by
   * topBarTitle.
   */
  currentView: string;
  context: ViewContext;
  /** The state of the connection and what needs an answer. */
  status: ReactNode;
}

/** The top of every open module on a computer: where one is, and the ways out. */
export function TopBar({ currentView, context, status }: TopBarProps) {
  // The role decides on the shortcut to the master panel. The check only hides the button and says
  // nothing about who may open that view.
  const { user, store } = useSession();
  const { onNavigate, onLogout } = context;
  return (
    <header className={styles.bar}>
      <BrandLogo size={34} />
      <div className={styles.path}>
        <p className={styles.business}>{workplaceDisplayName(store, "Zelto")}</p>
        <span>/</span>
        <button type="button" className={styles.home} onClick={context.onBackToApps}>
          Área administrativa
        </button>
        <span>/</span>
        <p className={styles.title}>{topBarTitle(currentView)}</p>
      </div>
      {currentView === "POS" && <TillStatus context={context} />}
      {status}
      {user.role === "SUPERADMIN" && (
        <ActionButton
          label="SuperAdmin"
          size="sm"
          variant="secondary"
          title="Ir al panel maestro SuperAdmin"
          onClick={() => onNavigate("SUPERADMIN")}
        />
      )}
      <UserMenu onNavigate={onNavigate} onLogout={() => void onLogout()} />
    </header>
  );
}

/**
 * Shows at most one of three things after the sales count. A read-only session shows "Caja
 * Protegida", whatever the shift. Otherwise an open shift shows its badge, and without one the
 * button to open it appears.
 */
function TillStatus({ context }: { context: ViewContext }) {
  const { isReadOnly } = useSession();
  // Until isReady is true, a missing shift shows neither badge nor button, so nobody is invited to
  // open a shift too early. The count is the length of the sales in the context: three of them
  // read "Ventas (3)".
  const { sales, currentShift, isReady, onNavigate } = context;
  return (
    <>
      <button
        type="button"
        className={styles.sales}
        title="Ver historial de ventas"
        onClick={() => onNavigate("SALES")}
      >
        Ventas ({sales.length})
      </button>
      {isReadOnly && (
        <StatusBadge dot={false}>
          <Lock size={14} />
          Caja Protegida
        </StatusBadge>
      )}
      {!isReadOnly && currentShift && <StatusBadge variant="success">Turno Abierto</StatusBadge>}
      {!isReadOnly && !currentShift && isReady && (
        <ActionButton
          label="Abrir Turno"
          size="sm"
          title="Abrir turno e ingresar fondo"
          onClick={context.onRequestOpenShift}
        />
      )}
    </>
  );
}
