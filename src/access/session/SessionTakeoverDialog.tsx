import { MonitorSmartphone } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { StatusBadge } from "#app/widgets/StatusBadge";
import type { User } from "#core/db/records/user";
import { AlertPanel } from "../layout/AlertPanel";
import { takeoverTimeText } from "./sessionClaimRules";
import { type ActiveSession, claimOrFindTakeover, dismissTakeover } from "./sessionTakeover";

interface SessionTakeoverDialogProps {
  deviceName: string;
  /** The user's record says now that he works here: it must reach his other devices. */
  onClaimed: () => void;
  onLogout: () => void;
}

/** Tells somebody that his account was opened on another device. */
export function SessionTakeoverDialog(props: SessionTakeoverDialogProps) {
  const { deviceName, onClaimed, onLogout } = props;
  const { user } = useSession();
  const [takenOverBy, keepOpen] = useSessionTakeover(user, deviceName, onClaimed);
  if (!takenOverBy) return null;
  return (
    <AlertPanel title="Tu cuenta se abrió en otro equipo">
      <StatusBadge variant="warning" dot={false}>
        <MonitorSmartphone size={16} />
        Otro equipo
      </StatusBadge>
      <p>
        {user.name} inició sesión en <strong>{takenOverBy.deviceName}</strong> el{" "}
        {takeoverTimeText(takenOverBy.startedAt)}. Si no fuiste tú, cierra sesión aquí y avisa al
        administrador.
      </p>
      {/* Nothing has the focus: it comes in the middle of a sale, and the next Enter was meant for that. */}
      <ActionButton label="Cerrar sesión (recomendado)" size="lg" onClick={onLogout} />
      <ActionButton
        label="Seguir con la sesión abierta"
        variant="secondary"
        size="lg"
        onClick={keepOpen}
      />
    </AlertPanel>
  );
}

function useSessionTakeover(user: User, deviceName: string, onClaimed: () => void) {
  const [takenOverBy, setTakenOverBy] = useState<ActiveSession | null>(null);
  const { id, role, activeSession } = user;
  const find = useEffectEvent(() => claimOrFindTakeover({ id, role }, deviceName, onClaimed));

  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of any of them is a reason to look again.
  useEffect(() => {
    let isOver = false;
    void find().then((found) => {
      if (!isOver) setTakenOverBy(found);
    });
    return () => {
      isOver = true;
    };
  }, [id, role, activeSession?.id, activeSession?.startedAt, deviceName]);

  function keepOpen() {
    if (takenOverBy) dismissTakeover(takenOverBy);
    setTakenOverBy(null);
  }

  return [takenOverBy, keepOpen] as const;
}
