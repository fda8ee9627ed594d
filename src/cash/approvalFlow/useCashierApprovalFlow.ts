import { useLiveQuery } from "dexie-react-hooks";
import { useState } from "react";
import type { Actor, Authorization } from "#access/approvals/approvalRules";
import type { ApprovalsService } from "#access/approvals/approvalsService";
import type { ApprovalRequest } from "#core/db/records/approvalRequest";
import type { ApprovalRequestId, DeviceId, TenantId } from "#core/db/records/ids";
import type { GuardedAction } from "#core/db/records/tenant";
import { useIsOnline } from "./useIsOnline";

interface ApprovalFlowInput {
  approvals: ApprovalsService;
  action: GuardedAction;
  tenantId: TenantId;
  actor: Actor | null;
  terminalId?: DeviceId | undefined;
  /** Off while the dialog isn't shown. */
  enabled?: boolean | undefined;
}

/** DIRECT needs nobody's yes. REQUEST asks an administrator through sync, CODE for the 4 digits. */
export type ApprovalMode = "LOADING" | "DIRECT" | "REQUEST" | "CODE";

/** How a dialog with a protected action gets an administrator's yes. */
export function useCashierApprovalFlow(input: ApprovalFlowInput) {
  const { approvals, action, tenantId, actor, terminalId, enabled = true } = input;
  const isOnline = useIsOnline();
  const [code, setCode] = useState("");
  const [prefersCode, setPreferCode] = useState(false);
  const [requestId, setRequestId] = useState<ApprovalRequestId | null>(null);
  const needsApproval = useLiveQuery(
    async () =>
      enabled && tenantId ? approvals.needsApproval(tenantId, action, actor) : undefined,
    [approvals, enabled, tenantId, action, actor?.id, actor?.role],
  );

  function currentMode(): ApprovalMode {
    if (requestId) return "REQUEST";
    if (needsApproval === undefined) return "LOADING";
    if (!needsApproval) return "DIRECT";
    return isOnline && !prefersCode ? "REQUEST" : "CODE";
  }
  const mode = currentMode();

  return {
    mode,
    isOnline,
    code,
    setCode,
    setPreferCode,
    requestId,
    /** What keeps the action from being sent, or nothing. */
    validate: (): string | undefined =>
      mode === "CODE" && !/^\d{4}$/.test(code.trim())
        ? "Ingrese el codigo de 4 digitos que le dio el administrador."
        : undefined,
    authorization: (): Authorization | undefined =>
      mode === "CODE" ? { kind: "CODE", code: code.trim() } : undefined,
    async submitRequest(
      request: Pick<ApprovalRequest, "payload" | "summary" | "reason">,
    ): Promise<void> {
      if (!actor) throw new Error("Inicie sesion para enviar la solicitud.");
      const { id } = await approvals.submitRequest({
        ...request,
        tenantId,
        action,
        requestedById: actor.id,
        requestedByName: actor.name,
        ...(terminalId && { terminalId }),
      });
      setRequestId(id);
    },
  };
}

export type CashierApprovalFlow = ReturnType<typeof useCashierApprovalFlow>;
