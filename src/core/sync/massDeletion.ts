import { deleteMarkKey } from "#core/db/deleteMarks";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { ApprovalRequest } from "#core/db/records/approvalRequest";
import type { ApprovalRequestId, TenantId } from "#core/db/records/ids";
import type { TrackedEntity } from "#core/db/syncedEntities";
import { writtenRecords } from "#core/db/writtenRecords";
import { collectDeviceInfo } from "../device/deviceInfo";
import { readDeviceState } from "../device/deviceState";
import { groupBy } from "../groupByRules";
import { generateUuid } from "../uuid";
import type { PushedChange } from "./localChanges";
import {
  type AskedDeletion,
  massDeletionSummary,
  tooMany,
  weighDeletions,
} from "./massDeletionRules";
import { deviceOf } from "./syncDevice";

/** Devices take these back by themselves, and the backend lets go only of what was in vain. */
const alwaysSent: readonly string[] = ["saleCancellations", "stockAdjustments"];

interface Deletion extends AskedDeletion {
  readonly key: string;
  readonly markKey: string;
  readonly requestId: ApprovalRequestId | undefined;
}

interface HeldDeletions {
  /** The keys of the changes that an administrator must confirm first. */
  readonly waiting: ReadonlySet<string>;
  /** Something was asked or taken back: what is to be sent isn't the same any more. */
  readonly isNew: boolean;
}

/** Keeps back what a device deletes in masses until an administrator of the business allows it. */
export async function holdMassDeletions(
  db: LocalDatabase,
  storeIds: readonly TenantId[],
  changes: readonly PushedChange[],
): Promise<HeldDeletions> {
  const deletions = await readDeletions(db, changes);
  const isClosed = await closeRequests(db, storeIds, deletions);
  const synced =
    deletions.length < tooMany ? 0 : await db.syncState.where("tenantId").anyOf(storeIds).count();
  const { waiting, toAsk, refused } = weighDeletions(deletions, synced);
  for (const ofStore of groupBy(toAsk, ({ storeId }) => storeId).values()) await ask(db, ofStore);
  if (refused.length > 0) await takeBack(db, refused);
  return {
    waiting: new Set(waiting.map(({ key }) => key)),
    isNew: isClosed || toAsk.length + refused.length > 0,
  };
}

/** What somebody deleted here. A record that only moved to another store has no mark. */
async function readDeletions(
  db: LocalDatabase,
  changes: readonly PushedChange[],
): Promise<Deletion[]> {
  const entries = changes
    .filter((change) => change.kind === "deleted")
    .map(({ entry }) => entry)
    .filter(({ entity }) => !alwaysSent.includes(entity));
  const marks = await db.syncDeletes.bulkGet(
    entries.map(({ entity, recordId }) => deleteMarkKey(entity, recordId)),
  );
  const requestIds = [...new Set(marks.flatMap((mark) => mark?.requestId ?? []))];
  const requests = await db.approvalRequests.bulkGet(requestIds);
  const answers = new Map(requests.map((request) => [request?.id, request?.status]));
  return entries.flatMap(({ key, tenantId, entity, recordId }, index) => {
    const mark = marks[index];
    if (!mark) return [];
    const { key: markKey, requestId } = mark;
    const answer = answers.get(requestId);
    return { key, markKey, storeId: tenantId, entity, recordId, requestId, answer };
  });
}

/** Notes which request names each deletion, with the request: no deletion is ever asked about twice. */
async function ask(db: LocalDatabase, deletions: readonly Deletion[]): Promise<void> {
  const [first] = deletions;
  if (!first) return;
  const id = generateUuid();
  const records: Record<string, readonly string[]> = {};
  for (const [entity, ofKind] of groupBy(deletions, (deletion) => deletion.entity)) {
    records[entity] = ofKind.map(({ recordId }) => recordId);
  }
  const request: ApprovalRequest = {
    id,
    tenantId: first.storeId,
    action: "MASS_DELETION",
    payload: { records },
    summary: massDeletionSummary(records),
    reason: "Son muchos de una vez. Si los rechazas, vuelven también al equipo que los eliminó.",
    requestedById: "",
    requestedByName: deviceName(),
    status: "PENDING",
    deviceId: deviceOf(db).deviceId(),
    requestedAt: new Date().toISOString(),
  };
  await db.transaction("rw", db.approvalRequests, db.syncDeletes, async () => {
    await db.approvalRequests.add(request);
    await db.syncDeletes.bulkUpdate(
      deletions.map(({ markKey }) => ({ key: markKey, changes: { requestId: id } })),
    );
  });
}

function deviceName(): string {
  const { osInfo, browserInfo } = collectDeviceInfo();
  return readDeviceState()?.deviceName || `${osInfo} - ${browserInfo}`;
}

/** Without their marks these records count as lost, and lost records are fetched again. */
async function takeBack(db: LocalDatabase, deletions: readonly Deletion[]): Promise<void> {
  await db.syncDeletes.bulkDelete(deletions.map(({ markKey }) => markKey));
  for (const { entity, recordId } of deletions) {
    writtenRecords(db).note(entity as TrackedEntity, [recordId]);
  }
}

/**
 * Closes this device's requests of which nothing is left to delete: it was done, or another device was faster. Answers
 * whether there were any.
 */
async function closeRequests(
  db: LocalDatabase,
  storeIds: readonly TenantId[],
  deletions: readonly Deletion[],
): Promise<boolean> {
  const deviceId = deviceOf(db).deviceId();
  const named = new Set(deletions.map(({ requestId }) => requestId));
  const { approvalRequests } = db;
  return db.transaction("rw", approvalRequests, async () => {
    const over = await approvalRequests
      .where("status")
      .anyOf("PENDING", "APPROVED")
      .and((request) => request.action === "MASS_DELETION" && request.deviceId === deviceId)
      .and(({ id, tenantId }) => storeIds.includes(tenantId) && !named.has(id))
      .toArray();
    const appliedAt = new Date().toISOString();
    for (const { id, status } of over) {
      await approvalRequests.update(id, {
        appliedAt,
        ...(status === "APPROVED"
          ? { status: "APPLIED" }
          : { status: "FAILED", applyError: "Ya no queda nada por eliminar." }),
      });
    }
    return over.length > 0;
  });
}
