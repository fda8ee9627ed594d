/*
 * Shows a request for access that is waiting for its answer: who asked, the fingerprint of the
 * asking device and a countdown to the expiry. It holds no state of its own and decides nothing
 * about the outcome; sending again and cancelling go to the `request` object that the caller
 * passes in.
 */
import { RotateCw, X } from "lucide-react";
import { Notice } from "#app/widgets/Notice";
import { useNow } from "#app/widgets/useNow";
import { deviceFingerprint } from "#core/device/deviceInfo";
import { LinkButton, LinkRow } from "../layout/LinkButton";
import styles from "./AccessWaitingPanel.module.css";
import { secondsUntil } from "./accessRequestRules";
import { formatCountdown } from "./deviceScreenRules";
import type { DeviceAccessRequest } from "./useDeviceAccessRequest";

interface AccessWaitingPanelProps {
  /**
   * The caller's own object, so that what is done here also changes what `DeviceAccessFlow`
   * renders next.
   */
  request: DeviceAccessRequest;
}

/** An administrator is being asked whether this device may come in. */
export function AccessWaitingPanel({ request }: AccessWaitingPanelProps) {
  // `pending` may be null, and the clock then shows 0 seconds. A request without `deviceId` gets
  // no line for the fingerprint.
  const { pending, isBusy, notice } = request;
  // The countdown is worked out from the expiry time at each render instead of being counted down,
  // so a late render can't make it drift.
  const now = useNow();
  return (
    <section className={styles.panel}>
      <h2>Esperando aprobación de un administrador</h2>
      <p>
        Se pidió acceso para <strong>{pending?.email}</strong>. Espera a que el administrador lo
        apruebe: la respuesta llega sola a esta pantalla.
      </p>
      {pending?.deviceId && (
        <p>
          Código de este equipo: <strong>{deviceFingerprint(pending.deviceId)}</strong>
        </p>
      )}
      <p className={styles.clock}>
        Tiempo restante:{" "}
        <time className={styles.time}>
          {formatCountdown(pending ? secondsUntil(pending.expiresAt, now) : 0)}
        </time>
      </p>
      <p className={styles.later}>
        Próximamente: aprobar este equipo con un código QR desde la app del administrador.
      </p>
      {notice && <Notice variant="danger">{notice}</Notice>}
      <LinkRow>
        <LinkButton disabled={isBusy} onClick={() => void request.resend()}>
          <RotateCw size={16} />
          Reenviar
        </LinkButton>
        <LinkButton disabled={isBusy} onClick={() => void request.cancel()}>
          <X size={16} />
          Cancelar
        </LinkButton>
      </LinkRow>
    </section>
  );
}
