import { Trash2 } from "lucide-react";
import { useId, useState } from "react";
import { chainStoreIds, storeCardName } from "#admin/stores/storeScopeRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import { useAction } from "#app/widgets/useAction";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { ApprovalRequest } from "#core/db/records/approvalRequest";

/** Asks the administrator at this very device whether what vanished here in masses is to go everywhere. */
export function MassDeletionQuestion() {
  const { storeId, stores } = useSession();
  const [postponed, setPostponed] = useState<readonly string[]>([]);
  const storeIds = chainStoreIds(storeId, stores);
  const open = useLiveQuery(async () => {
    const requests = await Promise.all(
      storeIds.map((id) => serviceRegistry.approvals.getOpenRequestsFromDevice(id)),
    );
    return requests
      .flat()
      .filter(({ action, status }) => action === "MASS_DELETION" && status === "PENDING");
  }, [storeIds.join()]);
  const request = open?.find(({ id }) => !postponed.includes(id));
  return (
    request && (
      <Question
        key={request.id}
        request={request}
        onPostpone={() => setPostponed((ids) => [...ids, request.id])}
      />
    )
  );
}

interface QuestionProps {
  request: ApprovalRequest;
  onPostpone: () => void;
}

function Question({ request, onPostpone }: QuestionProps) {
  const { user, stores } = useSession();
  const decide = useAction((approve: boolean) =>
    serviceRegistry.approvals.decideRequest({ requestId: request.id, approve, admin: user }),
  );
  const store = stores.length > 1 && stores.find(({ id }) => id === request.tenantId);
  return (
    <ModalShell
      id={useId()}
      title={`¿${request.summary}?`}
      icon={Trash2}
      closeLabel="Responder después"
      onClose={onPostpone}
      isBusy={decide.isRunning}
      footer={
        <>
          {decide.error && <Notice variant="danger">{decide.error}</Notice>}
          <ActionButton
            label="Recuperar"
            variant="secondary"
            isBusy={decide.isRunning}
            onClick={() => void decide.run(false)}
          />
          <ActionButton
            label="Eliminar en todos los equipos"
            variant="danger"
            isBusy={decide.isRunning}
            onClick={() => void decide.run(true)}
          />
        </>
      }
    >
      <p>
        Se eliminaron en este equipo{store && ` (${storeCardName(store)})`}, y son muchos de una
        vez: los demás equipos los conservan hasta que un administrador lo confirme.
      </p>
      <p>Si fue un error, recupéralos y vuelven también aquí.</p>
    </ModalShell>
  );
}
