import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import type { SunatOutboxEntry } from "#core/db/records/electronicDocument";
import type { TenantId } from "#core/db/records/ids";
import type { ServicePhotoRow } from "#core/db/records/servicePhoto";
import { storeGroupIds } from "#core/db/storeGroup";
import { listBusinessKeys } from "#core/device/businessKeys";
import { readBusinessDeviceState } from "#core/device/deviceState";
import { purgeStoreData } from "#core/sync/purgeStoreData";
import { countPendingChanges } from "#core/sync/pushPlan";
import { isBackedUp } from "#einvoice/sending/outboxBackup";
import { clearLocalSession, currentSessionUserId } from "./localSession";

export interface WipeOutcome {
  readonly wiped: boolean;
  /** How much never reached the backend and kept everything here; 0 when it was wiped. */
  readonly pendingCount: number;
}

const done: WipeOutcome = { wiped: true, pendingCount: 0 };

/**
 * Takes a store's business off this device, or every business, unless something of it still waits to be sent. Those in
 * which the device works by another identity stay, unless it loses all of them.
 */
export async function wipeTenantIfIdle(
  tenantId: TenantId | null,
  db: LocalDatabase = localDb,
  losesAllIdentities = false,
): Promise<WipeOutcome> {
  const kept = losesAllIdentities ? new Set() : await storesOfOtherIdentities(db);
  const ids = (await tenantGroupIds(db, tenantId)).filter((id) => !kept.has(id));
  if (ids.length === 0) return done;

  const pendingCount =
    (await countPendingChanges(ids, db)) +
    (await countQueued(db, ids)) +
    (await countFiles(db, ids));
  if (pendingCount > 0) return { wiped: false, pendingCount };

  // Counting takes a while. Whoever sold something meanwhile has queued it in the same step.
  const late = await db.transaction("rw", db.tables, async () => {
    const queued = await countQueued(db, ids);
    if (queued > 0) return queued;
    for (const table of [db.sunatOutbox, db.deviceSigningKeys]) {
      await table.where("tenantId").anyOf(ids).delete();
    }
    await purgeStoreData(db, ids);
    return 0;
  });
  if (late > 0) return { wiped: false, pendingCount: late };
  // Somebody of a business that stays here goes on.
  const userId = await currentSessionUserId(db);
  if (!userId || !(await db.users.get(userId))) await clearLocalSession(db);
  return done;
}

/** The stores of a store's business; without a store all that this device knows. */
export async function tenantGroupIds(
  db: LocalDatabase,
  tenantId: TenantId | null,
): Promise<TenantId[]> {
  return tenantId ? storeGroupIds(db, tenantId) : db.tenants.toCollection().primaryKeys();
}

/** A device that works for several businesses may lose one and keep the others. */
async function storesOfOtherIdentities(db: LocalDatabase): Promise<Set<TenantId>> {
  const approved = listBusinessKeys()
    .map(readBusinessDeviceState)
    .flatMap((state) => (state?.status === "APPROVED" && state.tenantId ? [state.tenantId] : []));
  const groups = await Promise.all(approved.map((storeId) => storeGroupIds(db, storeId)));
  return new Set(groups.flat());
}

const countQueued = (db: LocalDatabase, ids: readonly TenantId[]): Promise<number> =>
  db.syncQueue.where("tenantId").anyOf(ids).count();

/** Tax documents and photos have ways of their own to the backend. */
async function countFiles(db: LocalDatabase, ids: readonly TenantId[]): Promise<number> {
  const documents = db.sunatOutbox.where("tenantId").anyOf(ids);
  const photos = db.servicePhotos.where("tenantId").anyOf(ids);
  return (
    (await documents.filter(isOnlyHere).count()) + (await photos.filter(isPhotoUnsent).count())
  );
}

/** Still on its way to the tax authority, and only this device could send it. */
const isOnlyHere = (document: SunatOutboxEntry): boolean =>
  document.status !== "DONE" && document.status !== "FAILED" && !isBackedUp(document);

/** Never uploaded, or removed here while the backend still has it. */
const isPhotoUnsent = ({ uploadedAt, removedAt }: ServicePhotoRow): boolean =>
  !uploadedAt || removedAt !== undefined;
