import { CloudOff, ShoppingCart, Wallet } from "lucide-react";
import { useId } from "react";
import { storeCardName } from "#admin/stores/storeScopeRules";
import { ActionButton } from "#app/widgets/ActionButton";
import { ConfirmDialog } from "#app/widgets/ConfirmDialog";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import { useAction } from "#app/widgets/useAction";
import { formatTime } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import type { Tenant } from "#core/db/records/tenant";
import styles from "./LogoutWarnings.module.css";

interface WarningProps {
  onClose: () => void;
}

/** Nobody signs out with products on the ticket. */
export function ActiveSaleWarning({ onClose }: WarningProps) {
  return (
    <ModalShell
      id={useId()}
      title="Venta Abierta en Mostrador"
      icon={ShoppingCart}
      onClose={onClose}
      footer={<ActionButton label="Entendido, volver al ticket" onClick={onClose} />}
    >
      <p>
        No puedes cerrar sesion mientras tengas productos agregados al ticket activo. Debes{" "}
        <strong>cobrar la venta</strong> o <strong>limpiar el ticket</strong> primero para evitar
        descuadres o perdida de pedidos.
      </p>
    </ModalShell>
  );
}

interface UnsentWorkWarningProps extends WarningProps {
  onLeave: () => Promise<void>;
}

/** Once a manager is out, his own phone or computer sends nothing. */
export function UnsentWorkWarning({ onClose, onLeave }: UnsentWorkWarningProps) {
  return (
    <ConfirmDialog
      title="Falta enviar tus últimos cambios"
      icon={CloudOff}
      confirmLabel="Cerrar sesión igual"
      cancelLabel="Quedarme"
      isDanger
      action={useAction(onLeave)}
      onClose={onClose}
    >
      <p>
        No se pudieron enviar, y tus tiendas todavía no los ven. Si sales, quedan guardados aquí y
        se envían recién cuando vuelvas a entrar en este equipo con internet.
      </p>
    </ConfirmDialog>
  );
}

interface OpenShiftWarningProps extends WarningProps {
  shift: CashShift;
  store: Tenant | undefined;
  /** It is open in another store than the one being shown: there it is closed. */
  isElsewhere: boolean;
  onGoThere: () => Promise<void>;
  onCloseShift: () => void;
  /** The platform's owner may leave all the same. */
  onForceLogout: (() => void) | null;
}

/** Nobody signs out and leaves his drawer open. */
export function OpenShiftWarning(props: OpenShiftWarningProps) {
  const { shift, store, isElsewhere, onClose, onGoThere, onCloseShift, onForceLogout } = props;
  const goThere = useAction(onGoThere);
  return (
    <ModalShell
      id={useId()}
      title="Caja de Ventas Abierta"
      icon={Wallet}
      onClose={onClose}
      footer={
        <>
          {onForceLogout && (
            <button type="button" className={styles.force} onClick={onForceLogout}>
              Forzar salida (Bypass SuperAdmin)
            </button>
          )}
          <ActionButton label="Permanecer en el Sistema" variant="secondary" onClick={onClose} />
          {isElsewhere ? (
            <ActionButton
              label="Cambiar a esa Tienda"
              disabled={goThere.isRunning}
              onClick={() => void goThere.run()}
            />
          ) : (
            <ActionButton label="Realizar Arqueo y Cierre de Caja" onClick={onCloseShift} />
          )}
        </>
      }
    >
      <p>
        No puedes cerrar sesion mientras tengas un turno de caja abierto en este terminal. Debes
        realizar el <strong>cuadre y arqueo de cierre de caja</strong> antes de salir para
        garantizar la integridad financiera.
      </p>
      <dl className={styles.facts}>
        {store && (
          <>
            <dt>Tienda:</dt>
            <dd>{storeCardName(store)}</dd>
          </>
        )}
        <dt>Cajero responsable:</dt>
        <dd>{shift.cashierName}</dd>
        <dt>Apertura:</dt>
        <dd>{formatTime(shift.openedAt)}</dd>
        <dt>Fondo inicial en caja:</dt>
        <dd>{moneyText(shift.initialCash)}</dd>
      </dl>
      {goThere.error && <Notice variant="danger">{goThere.error}</Notice>}
    </ModalShell>
  );
}
