import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { ApprovalRequest } from "#core/db/records/approvalRequest";
import type { ApprovalRequestId, DeviceId } from "#core/db/records/ids";
import type { GuardedAction } from "#core/db/records/tenant";
import { type Authorization, isApprovalCode } from "../approvalRules";
import { useIsOnline } from "./useIsOnline";

interface ApprovalFlowInput {
  action: GuardedAction;
  /** This register. */
  terminalId?: DeviceId | undefined;
  /** Off while the dialog isn't shown. */
  enabled?: boolean | undefined;
  /** Asks for the 4 digits also where a request could be sent. */
  prefersCode?: boolean | undefined;
}

/** DIRECT needs nobody's yes. REQUEST asks an administrator through sync, CODE for the 4 digits. */
export type ApprovalMode = "LOADING" | "DIRECT" | "REQUEST" | "CODE";

/** What the administrator reads, and the values that his yes counts for. */
type RequestFields = Pick<ApprovalRequest, "payload" | "summary" | "reason">;

/** How a dialog with a protected action gets an administrator's yes. */
export function useCashierApprovalFlow(input: ApprovalFlowInput) {
  const { action, terminalId, enabled = true } = input;
  const { user, storeId } = useSession();
  const { approvals } = serviceRegistry;
  const isOnline = useIsOnline();
  const [code, setCode] = useState("");
  const [chosen, setChosen] = useState<"CODE" | "REQUEST" | null>(null);
  const prefersCode = chosen ? chosen === "CODE" : input.prefersCode;
  const [requestId, setRequestId] = useState<ApprovalRequestId | null>(null);
  const needsApproval = useLiveQuery(
    async () => (enabled && storeId ? approvals.needsApproval(storeId, action, user) : undefined),
    [enabled, storeId, action, user.id, user.role],
  );

  function currentMode(): ApprovalMode {
    if (requestId) return "REQUEST";
    if (needsApproval === undefined) return "LOADING";
    if (!needsApproval) return "DIRECT";
    return isOnline && !prefersCode ? "REQUEST" : "CODE";
  }
  const mode = currentMode();

  function authorization(): Authorization | undefined {
    if (mode !== "CODE") return undefined;
    if (!isApprovalCode(code)) {
      throw new Error("Ingrese el codigo de 4 digitos que le dio el administrador.");
    }
    return { kind: "CODE", code };
  }

  async function submitRequest(request: RequestFields): Promise<void> {
    const { id } = await approvals.submitRequest({
      ...request,
      tenantId: storeId,
      action,
      requestedById: user.id,
      requestedByName: user.name,
      ...(terminalId && { terminalId }),
    });
    setRequestId(id);
  }

  return {
    mode,
    isOnline,
    code,
    setCode,
    setPreferCode(prefers: boolean) {
      setChosen(prefers ? "CODE" : "REQUEST");
      setRequestId(null); // it was refused: nobody waits for it any more
    },
    /** Of the request that this dialog has sent. */
    requestId,
    /** The code, where one is needed. Fails with a sentence while it isn't complete. */
    authorization,
    /** Sends the request where one is needed; else does what was decided, with the code where one was typed. */
    async submit(
      request: RequestFields,
      operation: (authorization: Authorization | undefined) => Promise<void>,
    ): Promise<void> {
      if (mode === "REQUEST") await submitRequest(request);
      else await operation(authorization());
    },
  };
}

export type CashierApprovalFlow = ReturnType<typeof useCashierApprovalFlow>;
