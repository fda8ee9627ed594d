import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import type { ApprovalRequest } from "#core/db/records/approvalRequest";
import type { ApprovalRequestId } from "#core/db/records/ids";
import type { Administrator } from "../approvals/administrators";
import { isAlreadyAnsweredError } from "../deviceAccess/accessRequestRules";
import { decideDeviceAccess } from "../deviceAccess/accessRequests";
import { type DescribedRequest, describeDeviceAccess } from "./deviceAccessRequestRules";

export async function describeDeviceAccessRequests(
  requests: readonly ApprovalRequest[],
  now: number,
  db: LocalDatabase = localDb,
): Promise<readonly DescribedRequest[]> {
  const asking = requests.filter(({ action }) => action === "DEVICE_ACCESS");
  if (asking.length === 0) return requests;
  const requesters = await db.users.bulkGet(asking.map(({ requestedById }) => requestedById));
  const known = requesters.flatMap((user) => user ?? []);
  return requests.map((request) => describeDeviceAccess(request, known, now));
}

/** The backend decides about devices. What it says is noted here, also when somebody else was faster. */
export async function decideDeviceAccessRequest(
  requestId: ApprovalRequestId,
  approve: boolean,
  admin: Pick<Administrator, "id" | "name">,
  note: string | undefined,
  db: LocalDatabase = localDb,
  decide = decideDeviceAccess,
): Promise<void> {
  let decisionNote = "";
  try {
    await decide(requestId, approve, note);
  } catch (error) {
    decisionNote = error instanceof Error ? error.message : "";
    if (!isAlreadyAnsweredError(decisionNote)) throw error;
  }
  await db.approvalRequests.update(requestId, {
    status: approve && !decisionNote ? "APPROVED" : "REJECTED",
    decidedById: admin.id,
    decidedByName: admin.name,
    decidedAt: new Date().toISOString(),
    ...(decisionNote && { decisionNote }),
  });
}
