import type { Database } from "../database/database";
import { type Caller, runWithServerRights } from "../tables/caller";
import { RequestError } from "../tables/requestError";

interface Asker {
  /** The device, or the session where somebody manages the store from elsewhere. */
  readonly asker: string;
  /** The main store of the business. */
  readonly business: string;
}

/** Who asks on behalf of the store that is named: only somebody who works for it may. */
export async function identifyAsker(database: Database, caller: Caller): Promise<Asker> {
  const store = caller.headers["x-tenant-id"] ?? "";
  // Its transaction ends here: the embedded database has one connection, and a model takes its time.
  const [asker] = await runWithServerRights(database, caller, (connection) =>
    connection.query<{ may: boolean; device: string | null; business: string | null }>(
      `select $1 in (select private.caller_stores()) as may, (private.caller_device()).id::text as device,
        private.business_root($1) as business`,
      [store],
    ),
  );
  if (!asker?.may) {
    throw new RequestError(403, "FORBIDDEN", "Este equipo no trabaja para la tienda.");
  }
  return {
    asker: asker.device ?? caller.claims?.session_id ?? store,
    business: asker.business ?? store,
  };
}
