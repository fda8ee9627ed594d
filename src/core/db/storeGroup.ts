import type { LocalDatabase } from "./localDatabase";
import { envelopeOf } from "./recordEnvelope";
import type { TenantId } from "./records/ids";
import type { Tenant } from "./records/tenant";
import { stableHash } from "./stableHash";
import { syncStateFromEnvelope, syncStateKey } from "./syncState";

/** The stores of a store's business that this device knows: the main store first, then the given one. */
export async function storeGroupIds(db: LocalDatabase, storeId: TenantId): Promise<TenantId[]> {
  const stores = await db.tenants.toArray();
  const rootId = stores.find((store) => store.id === storeId)?.parentTenantId || storeId;
  const group = stores.filter((store) => store.id === rootId || store.parentTenantId === rootId);
  return [...new Set([rootId, storeId, ...group.map((store) => store.id)])];
}

/**
 * Changes a store record without making it a change of this device: what the backend already knows, or what every
 * device does by itself. A change that waits to be sent goes on waiting.
 */
export async function updateTenantKeepingSync(
  db: LocalDatabase,
  tenantId: TenantId,
  update: (store: Tenant | undefined) => Tenant | undefined,
): Promise<void> {
  await db.transaction("rw", [db.tenants, db.syncState], async () => {
    const before = await db.tenants.get(tenantId);
    const after = update(before);
    if (!after) return;

    const entry = await db.syncState.get(syncStateKey("tenants", tenantId, tenantId));
    const wasInSync = before ? entry?.hash === stableHash(before) : !entry;
    await db.tenants.put(after);
    if (!wasInSync) return;
    const envelope = envelopeOf("tenants", tenantId, { ...after });
    await db.syncState.put({ ...entry, ...syncStateFromEnvelope(envelope) });
  });
}
