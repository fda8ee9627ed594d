import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { AnyRecord } from "#core/db/secretFields";
import { deviceOf } from "./syncDevice";

/** A record as the backend holds it. */
export interface SyncRecordRow {
  readonly tenant_id: TenantId;
  readonly entity: string;
  readonly id: string;
  readonly data: AnyRecord | null;
  /** Compared and sent back as unchanged text: a `Date` would drop the microseconds. */
  readonly updated_at: string;
  readonly deleted_at?: string | null;
}

/** The rows, or why there are none. */
export interface RowsAnswer {
  readonly rows: readonly SyncRecordRow[];
  readonly error: string | null;
}

export const rowColumns = "tenant_id, entity, id, data, updated_at, deleted_at";
export const pageSize = 1000;

interface WaiterQuery {
  readonly since?: string;
  readonly entity?: string;
  readonly ids?: readonly string[];
  readonly offset?: number;
}

/** What a waiter's phone may see of a store, a page at a time. */
export async function fetchWaiterSyncPage(
  db: LocalDatabase,
  storeId: TenantId,
  { since, entity, ids, offset = 0 }: WaiterQuery,
): Promise<RowsAnswer> {
  return readRows(
    await deviceOf(db).client.rpc("waiter_sync_page", {
      p_tenant_id: storeId,
      p_since: since ?? null,
      p_entity: entity ?? null,
      p_ids: ids ?? null,
      p_offset: offset,
      p_limit: ids?.length ?? pageSize,
    }),
  );
}

/** A caller reads `data` only without an error: an empty or garbled answer (a hotel's Wi-Fi page) is one, too. */
export function readRows({ data, error }: { data: unknown; error: Problem | null }): RowsAnswer {
  if (error) return { rows: [], error: error.message || unreadableAnswer };
  if (!Array.isArray(data) || !data.every(isRow)) return { rows: [], error: unreadableAnswer };
  return { rows: data, error: null };
}

interface Problem {
  readonly message: string;
}

export const unreadableAnswer = "La nube dio una respuesta que no se entiende";

function isRow(row: unknown): row is SyncRecordRow {
  const { tenant_id, entity, id, data, updated_at } = (row ?? {}) as Record<string, unknown>;
  const texts = [tenant_id, entity, id, updated_at];
  return texts.every((text) => typeof text === "string") && typeof data === "object";
}
