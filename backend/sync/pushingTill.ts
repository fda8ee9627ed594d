import { randomUUID } from "node:crypto";
import { deviceHeaders, type TestBackend } from "../../testing/backend/testBackend";
import { withNeededFields } from "../../testing/neededFields";
import { type Caller, runAsCaller, type TokenClaims } from "../server/tables/caller";

/** A row as devices push it. The store is the till's own unless it is named. */
export interface PushedRow {
  readonly tenant_id?: string;
  readonly entity: string;
  readonly id: string;
  readonly data?: object;
  readonly base_updated_at?: string | undefined;
  readonly stock_deltas?: { readonly currentStock: number; readonly op_id: string };
  readonly deleted?: true;
}

export interface Answer {
  readonly data: { readonly [field: string]: unknown } | null;
  readonly updated_at: string;
  readonly deleted_at: string | null;
  readonly rejected: boolean;
  readonly reason: string | null;
  readonly error: string | null;
  readonly waits: string[] | null;
}

interface TillSettings {
  readonly deviceClass?: string;
  /** The manager's session began with a code from his mailbox. */
  readonly isProved?: boolean;
  readonly manager?: Manager | undefined;
}

export interface Manager {
  readonly role: string;
  readonly [field: string]: unknown;
}

/** What every dish on an account says. */
export const testDish = { quantity: 1, unitPriceCents: 2500, modifiers: [] };

export type TestTill = Awaited<ReturnType<typeof openTill>>;

/**
 * A device that pushes what a test writes by hand. With a manager, his account is signed in on it: a new
 * person of the staff, or the one with the given e-mail address.
 */
export async function openTill(
  backend: TestBackend,
  store: string,
  { deviceClass = "POS", isProved = false, manager }: TillSettings = {},
) {
  const device = await backend.addDevice(store, { deviceClass });
  const { claims, staffId } = manager
    ? await addManager(backend, store, manager, isProved)
    : { claims: null, staffId: "" };
  const { database } = backend;

  const toWholeRow = ({ tenant_id = store, data, ...row }: PushedRow) => ({
    ...{ tenant_id, ...row },
    ...(data && { data: withNeededFields(tenant_id, row.entity, data) }),
  });

  function run<Row>(statement: string, value: string, headers = {}): Promise<Row[]> {
    const caller: Caller = {
      headers: { ...deviceHeaders(device), ...headers },
      claims,
      asker: { name: store, place: "here" },
    };
    return runAsCaller(database, caller, async (connection) => {
      const rows = await connection.query<{ row: string }>(
        `select to_json(r)::text as row from ${statement} r`,
        [value],
      );
      return rows.map(({ row }) => JSON.parse(row));
    });
  }

  return {
    deviceId: device.deviceId,
    /** The signed-in manager's address and his record among the staff. */
    email: claims?.email ?? "",
    staffId,
    store,
    /** What such a row says once it has every field that its record needs. */
    wholeOf: (row: PushedRow): object => ({ ...toWholeRow(row).data }),
    pushAll: (rows: readonly PushedRow[], headers = {}) =>
      run<Answer>("push_sync_records($1::jsonb)", JSON.stringify(rows.map(toWholeRow)), headers),
    async push(row: PushedRow, headers = {}): Promise<Answer> {
      const [answer] = await this.pushAll([row], headers);
      if (!answer) throw new Error("The row was not answered.");
      return answer;
    },
    /** Calls a procedure or reads a table; `value` is its $1. */
    run,
  };
}

/** Three tills of a new shop, or three managers on them. */
export async function openTills(
  backend: TestBackend,
  settings: TillSettings = {},
): Promise<[TestTill, TestTill, TestTill]> {
  const [store = ""] = await backend.addBusiness();
  const open = () => openTill(backend, store, settings);
  return [await open(), await open(), await open()];
}

/** What a device says of a version that it had from the server, which was then restored from a copy. */
export async function lostVersion({ database }: TestBackend, store: string) {
  await database.query("select private.note_server_start()");
  const [start] = await database.query<{ between: string }>(
    `select to_json(newest_change + (started_at - newest_change) / 2) #>> '{}' as between
    from private.server_starts where tenant_id = $1 order by started_at desc limit 1`,
    [store],
  );
  return { is_lost: true, is_unchanged: true, base_updated_at: start?.between ?? "" };
}

async function addManager(
  backend: TestBackend,
  store: string,
  { role, ...fields }: Manager,
  isProved: boolean,
): Promise<{ claims: TokenClaims; staffId: string }> {
  const sub = randomUUID();
  const email = `${sub}@zelto.test`;
  const staffId = await backend.addStaff(store, { email, role, ...fields });
  await backend.database.query(
    `insert into tenant_members (tenant_id, account_id, email, role)
    values (private.business_root($1), $2, $3, $4)`,
    [store, sub, email, role],
  );
  const amr = isProved ? [{ method: "otp", timestamp: 0 }] : [];
  const claims = { sub, email, role: "authenticated", session_id: sub, amr, exp: 0 } as const;
  return { claims, staffId };
}
