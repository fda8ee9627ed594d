import { Send } from "lucide-react";
import { useId } from "react";
import { useSyncStatus } from "#app/sync/useSyncStatus";
import { ActionButton } from "#app/widgets/ActionButton";
import { ModalShell } from "#app/widgets/ModalShell";

/** Takes the place of a dialog whose request is on its way. */
export function ApprovalRequestSentPanel({ onClose }: { onClose: () => void }) {
  const { isOnline } = useSyncStatus();
  return (
    <ModalShell
      id={useId()}
      title="Solicitud enviada"
      icon={Send}
      onClose={onClose}
      footer={<ActionButton label="Entendido" onClick={onClose} data-starts-focused />}
    >
      <p role="status">
        Se aplicara en esta caja cuando un administrador la apruebe. Si la rechaza, no cambia nada.
        {!isOnline && " La nube no responde: sale cuando vuelva la conexión."}
      </p>
    </ModalShell>
  );
}
