/*
 * Shows the current void code with a countdown, and creates or replaces the secret it is computed
 * from. A clock that ticks every second drives the countdown and the step, and a new step makes
 * the query compute the code again. The first secret is saved at once, while replacing one asks
 * for a confirmation, because registers without connection keep working with the earlier one.
 */
import { useEffect, useState } from "react";
import {
  currentVoidCode,
  newVoidCodeSecret,
  voidCodeSecondsLeft,
  voidCodeStep,
} from "#access/approvals/voidCode";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { ConfirmDialog } from "#app/widgets/ConfirmDialog";
import { Notice } from "#app/widgets/Notice";
import { SectionCard } from "#app/widgets/SectionCard";
import { useAction } from "#app/widgets/useAction";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import styles from "./VoidCodePanel.module.css";

/** The 4 digits that an administrator reads out to a cashier without connection. */
export function VoidCodePanel() {
  const { user, storeId } = useSession();
  const { approvals } = serviceRegistry;
  const now = useSeconds();
  // The query depends on the step and not on `now`; otherwise the secret would be read again every
  // second instead of when the code changes.
  const step = voidCodeStep(now);
  const code = useLiveQuery(async () => {
    const secret = await approvals.getVoidSecret(storeId);
    // Without a secret the empty value passes through, and the panel offers to generate a code.
    return secret && currentVoidCode(secret, Date.now());
  }, [storeId, step]);
  // Also decides where a failure is shown: the panel prints it while this is false, so it doesn't
  // appear behind the open dialog.
  const [isConfirming, setIsConfirming] = useState(false);
  const renew = useAction(async () => {
    await approvals.saveVoidSecret(storeId, newVoidCodeSecret(), user);
    // Comes after saving, so a failed save leaves the confirmation open for another try.
    setIsConfirming(false);
  });

  return (
    <SectionCard title="Codigo de anulacion">
      <div className={styles.content}>
        <p className={styles.hint}>
          Respaldo sin internet para las acciones con aprobacion: dictelo al cajero. Es el mismo en
          todas las cajas de la empresa y cambia solo cada 5 minutos.
        </p>
        {code ? (
          <>
            <output aria-label="Codigo de anulacion" className={styles.code}>
              {code}
            </output>
            <p className={styles.hint}>
              Cambia en {minutesText(voidCodeSecondsLeft(now))}. Si genera otro, una caja sin
              conexion conserva los anteriores hasta que vuelva a sincronizar.
            </p>
          </>
        ) : (
          <p>Aun no hay codigo. Generelo y entreguelo al cajero.</p>
        )}
        {renew.error && !isConfirming && <Notice variant="danger">{renew.error}</Notice>}
        <ActionButton
          label={code ? "Generar otro" : "Generar codigo"}
          variant="secondary"
          isBusy={renew.isRunning}
          onClick={() => (code ? setIsConfirming(true) : void renew.run())}
        />
      </div>
      {isConfirming && (
        <ConfirmDialog
          title="¿Generar otro?"
          confirmLabel="Generar otro"
          action={renew}
          onClose={() => setIsConfirming(false)}
        >
          El codigo anterior dejara de servir en las cajas que ya sincronizaron. Una caja sin
          conexion rechazara el nuevo: si ya uso un codigo, espere a que cambie solo.
        </ConfirmDialog>
      )}
    </SectionCard>
  );
}

/** The time, once a second. */
function useSeconds(): number {
  // The function itself is passed, so React calls it for the first value alone and not on each
  // render.
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    // Reads the clock afresh instead of adding 1000, so late ticks don't add up to a wrong
    // countdown.
    const timer = setInterval(() => setNow(Date.now()), 1000);
    // Without this the timer would go on after the panel is gone.
    return () => clearInterval(timer);
  }, []);
  return now;
}

/** 61 seconds as 1:01 */
const minutesText = (seconds: number): string =>
  `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, "0")}`;
