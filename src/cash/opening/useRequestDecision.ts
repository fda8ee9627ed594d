import { useEffect, useEffectEvent } from "react";
import type { ApprovalsService } from "#access/approvals/approvalsService";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { ApprovalRequest } from "#core/db/records/approvalRequest";
import type { ApprovalRequestId } from "#core/db/records/ids";

/** Calls back once an administrator has answered the request. True until then. */
export function useRequestDecision(
  approvals: ApprovalsService,
  requestId: ApprovalRequestId | null,
  onDecided: (request: ApprovalRequest) => void,
): boolean {
  const request = useLiveQuery(
    async () => (requestId ? approvals.getRequest(requestId) : undefined),
    [approvals, requestId],
  );
  const status = request?.id === requestId ? request?.status : undefined;
  const isDecided = status === "APPROVED" || status === "REJECTED";

  const tell = useEffectEvent(() => {
    if (request) onDecided(request);
  });
  useEffect(() => {
    if (isDecided) tell();
  }, [isDecided]);

  return requestId !== null && (status === undefined || status === "PENDING");
}
