import { ShoppingCart, Wallet } from "lucide-react";
import { useId } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { ModalShell } from "#app/widgets/ModalShell";
import { formatTime } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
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

interface OpenShiftWarningProps extends WarningProps {
  shift: CashShift | null;
  onCloseShift: () => void;
  /** The platform's owner may leave all the same. */
  onForceLogout: (() => void) | null;
}

/** Nobody signs out and leaves his drawer open. */
export function OpenShiftWarning(props: OpenShiftWarningProps) {
  const { shift, onClose, onCloseShift, onForceLogout } = props;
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
          <ActionButton label="Realizar Arqueo y Cierre de Caja" onClick={onCloseShift} />
        </>
      }
    >
      <p>
        No puedes cerrar sesion mientras tengas un turno de caja abierto en este terminal. Debes
        realizar el <strong>cuadre y arqueo de cierre de caja</strong> antes de salir para
        garantizar la integridad financiera.
      </p>
      {shift && (
        <dl className={styles.facts}>
          <dt>Cajero responsable:</dt>
          <dd>{shift.cashierName}</dd>
          <dt>Apertura:</dt>
          <dd>{formatTime(shift.openedAt)}</dd>
          <dt>Fondo inicial en caja:</dt>
          <dd>{moneyText(shift.initialCash)}</dd>
        </dl>
      )}
    </ModalShell>
  );
}
