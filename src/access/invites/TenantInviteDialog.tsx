import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { AlertPanel } from "../layout/AlertPanel";
import { decideTenantInvite, inviteRoleLabels, type TenantInvite } from "./tenantInvites";

interface TenantInviteDialogProps {
  invites: readonly TenantInvite[];
  onFinished: (isAnyAccepted: boolean) => void;
}

/** Asks about each invitation, one after the other. */
export function TenantInviteDialog({ invites, onFinished }: TenantInviteDialogProps) {
  const [index, setIndex] = useState(0);
  const [isAnyAccepted, setIsAnyAccepted] = useState(false);
  const [isBusy, setIsBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const invite = invites[index];
  if (!invite) return null;

  async function answer({ tenantId }: TenantInvite, isAccepted: boolean) {
    setIsBusy(true);
    setError(null);
    const problem = await decideTenantInvite(tenantId, isAccepted);
    setIsBusy(false);
    if (isAccepted && problem) return setError(problem);

    // A rejection that got lost is asked again another day.
    const isAny = isAnyAccepted || isAccepted;
    setIsAnyAccepted(isAny);
    if (index + 1 === invites.length) onFinished(isAny);
    setIndex(index + 1);
  }

  return (
    <AlertPanel title={`Te invitaron a ${invite.businessName}`}>
      <p>
        Como {inviteRoleLabels[invite.role]}. Si aceptas, tu cuenta queda vinculada a ese negocio.
        Si no esperabas esta invitación, recházala.
      </p>
      {invite.invitedBy && (
        <p>
          Te invita <strong>{invite.invitedBy}</strong>.
        </p>
      )}
      {error && <Notice variant="danger">{error}</Notice>}
      <ActionButton
        label="Aceptar"
        size="lg"
        disabled={isBusy}
        onClick={() => void answer(invite, true)}
      />
      <ActionButton
        label="Rechazar"
        variant="secondary"
        size="lg"
        disabled={isBusy}
        onClick={() => void answer(invite, false)}
      />
    </AlertPanel>
  );
}
