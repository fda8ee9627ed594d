import type { LocalDatabase } from "#core/db/localDatabase";
import { envelopeOf } from "#core/db/recordEnvelope";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import { updateTenantKeepingSync } from "#core/db/storeGroup";
import { isInSync, syncStateFromEnvelope, syncStateKey } from "#core/db/syncState";
import { purgeClosedStores } from "#core/sync/cloudStores";

// The list of all businesses, as the platform's owner has it on her computer.

/** A store as the backend lists it: its record, or what is known before that has arrived. */
export type PlatformTenantRow = Partial<Tenant> & Pick<Tenant, "id">;

/** What the backend decides about a store, also when something else about it was changed here. */
const decidedFields = [
  "activeModules",
  "parentTenantId",
  "isBranch",
  "isSandbox",
  "igvSchedule",
] as const satisfies readonly (keyof Tenant)[];

/** The fields that the row decides. Without a list a store has no special IGV, and without a parent it has none. */
function decidedBy(row: PlatformTenantRow): Partial<Tenant> {
  const given = decidedFields.filter((field) => row[field] !== undefined && row[field] !== null);
  return {
    ...Object.fromEntries(given.map((field) => [field, row[field]])),
    ...("parentTenantId" in row && { parentTenantId: row.parentTenantId ?? null }),
    ...("igvSchedule" in row && {
      igvSchedule: Array.isArray(row.igvSchedule) ? row.igvSchedule : [],
    }),
  };
}

function newTenant(row: PlatformTenantRow, now: string): Tenant {
  const createdAt = Date.parse(row.createdAt ?? "");
  return {
    businessName: "",
    address: "",
    city: "",
    phone: "",
    paperWidth: "80mm",
    updatedAt: now,
    ...row,
    ...decidedBy(row),
    createdAt: Number.isNaN(createdAt) ? now : new Date(createdAt).toISOString(),
  };
}

/** Thousands come at the first opening, and the screen must still answer. */
const storesAtOnce = 100;

/** As the backend has them: nothing of it counts as a change of this computer. */
export const addListedStores = (db: LocalDatabase, stores: readonly Tenant[]): Promise<unknown> =>
  db.transaction("rw", db.tenants, db.syncState, async () => {
    for (let start = 0; start < stores.length; start += storesAtOnce) {
      const some = stores.slice(start, start + storesAtOnce);
      await db.tenants.bulkAdd(some);
      await db.syncState.bulkPut(
        some.map((store) => syncStateFromEnvelope(envelopeOf("tenants", store.id, { ...store }))),
      );
    }
  });

/** All that the row says of a store that was not changed here. */
const saidBy = (row: PlatformTenantRow): Partial<Tenant> => ({
  ...Object.fromEntries(
    Object.entries(row).filter(([, value]) => value !== undefined && value !== null),
  ),
  ...decidedBy(row),
});

const differing = (tenant: Tenant, fields: Partial<Tenant>): Partial<Tenant> =>
  Object.fromEntries(
    Object.entries(fields).filter(
      ([field, value]) => !isSame(tenant[field as keyof Tenant], value),
    ),
  );

const isSame = (a: unknown, b: unknown): boolean => JSON.stringify(a) === JSON.stringify(b);

/**
 * Makes this computer's list agree with the platform's, and writes only what differs: thousands of businesses are looked
 * through at every opening.
 */
export async function mergePlatformTenants(
  db: LocalDatabase,
  rows: readonly PlatformTenantRow[],
  ownStoreId: TenantId,
): Promise<void> {
  const listed = rows.filter(({ id }) => typeof id === "string" && id !== "");
  const known = new Map((await db.tenants.toArray()).map((tenant) => [tenant.id, tenant]));
  const now = new Date().toISOString();
  const added = listed.filter(({ id }) => !known.has(id)).map((row) => newTenant(row, now));
  const changed = listed.filter((row) => {
    const tenant = known.get(row.id);
    return tenant && Object.keys(differing(tenant, saidBy(row))).length > 0;
  });

  await db.transaction("rw", db.tenants, db.syncState, async () => {
    await addListedStores(db, added);
    const states = await db.syncState.bulkGet(
      changed.map(({ id }) => syncStateKey("tenants", id, id)),
    );
    for (const [index, row] of changed.entries()) {
      await updateTenantKeepingSync(db, row.id, (tenant) => {
        if (!tenant) return tenant;
        const fields = isInSync(states[index], { ...tenant }) ? saidBy(row) : decidedBy(row);
        return { ...tenant, ...fields };
      });
    }
  });

  // An empty answer is no list.
  if (listed.length === 0) return;
  const open = new Set(listed.map(({ id }) => id));
  await purgeClosedStores(
    db,
    [...known.keys()].filter((id) => !open.has(id) && id !== ownStoreId),
  );
}
