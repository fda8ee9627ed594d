import { RotateCw, X } from "lucide-react";
import { Notice } from "#app/widgets/Notice";
import { LinkButton, LinkRow } from "../layout/LinkButton";
import styles from "./AccessWaitingPanel.module.css";
import { formatCountdown } from "./deviceScreenRules";

interface AccessWaitingPanelProps {
  email: string;
  remainingSeconds: number;
  isBusy: boolean;
  notice: string | null;
  onResend: () => void;
  onCancel: () => void;
}

/** An administrator is being asked whether this device may come in. */
export function AccessWaitingPanel(props: AccessWaitingPanelProps) {
  const { email, remainingSeconds, isBusy, notice, onResend, onCancel } = props;
  return (
    <section className={styles.panel}>
      <h2>Esperando aprobación de un administrador</h2>
      <p>
        Se pidió acceso para <strong>{email}</strong>. Espera a que el administrador lo apruebe: la
        respuesta llega sola a esta pantalla.
      </p>
      <p className={styles.clock}>
        Tiempo restante: <time className={styles.time}>{formatCountdown(remainingSeconds)}</time>
      </p>
      <p className={styles.later}>
        Próximamente: aprobar este equipo con un código QR desde la app del administrador.
      </p>
      {notice && <Notice variant="danger">{notice}</Notice>}
      <LinkRow>
        <LinkButton disabled={isBusy} onClick={onResend}>
          <RotateCw size={16} />
          Reenviar
        </LinkButton>
        <LinkButton disabled={isBusy} onClick={onCancel}>
          <X size={16} />
          Cancelar
        </LinkButton>
      </LinkRow>
    </section>
  );
}
