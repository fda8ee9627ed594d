import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import { pullCursorKey } from "#core/db/syncMeta";
import { fetchWaiterSyncPage } from "./backendRows";
import { deviceOf } from "./syncDevice";

/**
 * Did a request or its answer reach the backend since this device last pulled? Small enough to be asked every other
 * second while a customer waits. No connection counts as no news.
 */
export async function hasApprovalNews(
  db: LocalDatabase,
  storeIds: readonly TenantId[],
): Promise<boolean> {
  const cursors = await db.appMeta.bulkGet(storeIds.map(pullCursorKey));
  const news = await Promise.all(
    storeIds.map((storeId, index) => hasNewsSince(db, storeId, cursors[index]?.value)),
  );
  return news.includes(true);
}

async function hasNewsSince(
  db: LocalDatabase,
  storeId: TenantId,
  since: string | undefined,
): Promise<boolean> {
  if (!since) return false; // the store is still being downloaded
  const { client, isWaiter } = deviceOf(db);
  if (isWaiter()) {
    const page = await fetchWaiterSyncPage(db, storeId, { since, entity: "approvalRequests" });
    return page.rows.length > 0;
  }
  const { data } = await client
    .from("sync_records")
    .select("id")
    .eq("tenant_id", storeId)
    .eq("entity", "approvalRequests")
    .gt("updated_at", since)
    .limit(1)
    .retry(false);
  return Array.isArray(data) && data.length > 0;
}
