/*
 * Shows, changes and removes the code stored with an order. The order carries it sealed;
 * revealUnlock brings the readable secret, which lives only in this component's state until it is
 * hidden, replaced or the panel goes away. Changing and removing each open a dialog that writes
 * through setUnlock, and neither touches the order held here: the new state arrives with the order
 * prop.
 */
import { Eye, EyeOff, Lock, Pencil, Plus, Trash2 } from "lucide-react";
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { ActionButton } from "#app/widgets/ActionButton";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { SectionCard } from "#app/widgets/SectionCard";
import { useAction } from "#app/widgets/useAction";
import type { ServiceOrder } from "#core/db/records/serviceOrder";
import { ReasonDialog } from "../ReasonDialog";
import { useServiceActor } from "../useServiceActor";
import { PatternLock } from "./PatternLock";
import { UnlockInput } from "./UnlockInput";
import styles from "./UnlockPanel.module.css";
import {
  emptyUnlockChoice,
  type UnlockSecret,
  unlockFromChoice,
  validateUnlockSecret,
} from "./unlockSecretRules";

interface UnlockPanelProps {
  order: ServiceOrder;
  /** The order is open, and this person works here. */
  canWrite: boolean;
}

/** The code of a device: shown only on demand, and every look is noted. */
export function UnlockPanel({ order, canWrite }: UnlockPanelProps) {
  const { unlock } = order;
  const { scope, actor } = useServiceActor();
  /** With the sealed code that it came out of: it is gone when another takes its place. */
  const [seen, setSeen] = useState<{ readonly data: string; readonly secret: UnlockSecret }>();
  const [dialog, setDialog] = useState<"EDIT" | "REMOVE" | null>(null);
  // Compared while rendering, so an old secret isn't shown even once beside a new code. With the
  // code removed, unlock is undefined and nothing matches either.
  const secret = seen && seen.data === unlock?.data ? seen.secret : undefined;

  const reveal = useAction(async () => {
    const found = await serviceRegistry.serviceOrders.revealUnlock(scope, order.id, actor());
    // When no secret comes back, the panel stays as it was, with the button to look still there.
    if (found && unlock) setSeen({ data: unlock.data, secret: found });
  });

  function open(next: typeof dialog) {
    // An error from a failed look would otherwise stay under the buttons while something else is
    // being done.
    reveal.clearError();
    setDialog(next);
  }

  // With no code noted, the panel is of use only to someone who can add one. The return stands
  // after the hooks because React needs them called in the same order on each render.
  if (!unlock && !canWrite) return null;
  return (
    <SectionCard title="Desbloqueo del equipo">
      <div className={styles.content}>
        {!unlock && <p>No se anotó.</p>}
        {secret?.kind === "PIN" && <p className={styles.pin}>{secret.value}</p>}
        {secret?.kind === "PATTERN" && <PatternLock pattern={secret.value} />}
        {canWrite && (
          <div className={styles.buttons}>
            {unlock && !secret && (
              <ActionButton
                label="Ver desbloqueo"
                icon={Eye}
                size="sm"
                variant="secondary"
                isBusy={reveal.isRunning}
                onClick={() => reveal.run()}
              />
            )}
            {secret && (
              <ActionButton
                label="Ocultar"
                icon={EyeOff}
                size="sm"
                variant="secondary"
                onClick={() => setSeen(undefined)}
              />
            )}
            <ActionButton
              label={unlock ? "Cambiar" : "Agregar"}
              icon={unlock ? Pencil : Plus}
              size="sm"
              variant="secondary"
              onClick={() => open("EDIT")}
            />
            {unlock && (
              <ActionButton
                label="Quitar"
                icon={Trash2}
                size="sm"
                variant="secondary"
                onClick={() => open("REMOVE")}
              />
            )}
          </div>
        )}
        {reveal.error && <Notice variant="danger">{reveal.error}</Notice>}
      </div>
      {canWrite && dialog === "EDIT" && (
        <UnlockEditor order={order} onClose={() => setDialog(null)} />
      )}
      {canWrite && dialog === "REMOVE" && (
        <ReasonDialog
          title="Quitar desbloqueo"
          icon={Trash2}
          confirmLabel="Quitar desbloqueo"
          isReasonRequired={false}
          needsSupervisor
          onClose={() => setDialog(null)}
          onConfirm={async (given) => {
            // What the dialog collected is spread last, so it wins over a field of the same name
            // from the actor.
            const removing = { ...actor(), ...given };
            // Null in place of a secret removes the code. If this fails, the next line isn't
            // reached and the dialog stays open.
            await serviceRegistry.serviceOrders.setUnlock(scope, order.id, null, removing);
            setDialog(null);
          }}
        >
          Se borra la clave o el patrón que dio el cliente. Para evitar errores, un encargado o el
          administrador escribe su contraseña.
        </ReasonDialog>
      )}
    </SectionCard>
  );
}

/**
 * Mounted only while its dialog is open, so it starts from an empty choice each time. The present
 * code isn't filled in: whoever changes it enters the new one in full.
 */
function UnlockEditor({ order, onClose }: { order: ServiceOrder; onClose: () => void }) {
  const { scope, actor } = useServiceActor();
  const [choice, setChoice] = useState(emptyUnlockChoice);
  // The secret is checked before anything is written, and the dialog closes only after the write
  // succeeded. A failure on the way keeps the dialog and what was entered.
  const save = useAction(async () => {
    const secret = unlockFromChoice(choice);
    // Two different complaints: nothing entered yet, or something entered that the rules refuse.
    // An accepted secret leaves problem empty.
    const problem = secret ? validateUnlockSecret(secret) : "Anota el PIN o dibuja el patrón";
    // The check on secret also tells the compiler that it is there for setUnlock below, where null
    // would mean removal.
    if (!secret || problem) throw new Error(problem ?? undefined);
    await serviceRegistry.serviceOrders.setUnlock(scope, order.id, secret, actor());
    onClose();
  });
  return (
    <FormDialog
      title="Desbloqueo del equipo"
      icon={Lock}
      submitLabel="Guardar desbloqueo"
      action={save}
      onClose={onClose}
      ignoresClicksBeside
    >
      <UnlockInput
        choice={choice}
        onChange={(changed) => {
          setChoice(changed);
          // The error spoke of the earlier entry, so it goes as soon as that is changed.
          save.clearError();
        }}
      />
    </FormDialog>
  );
}
