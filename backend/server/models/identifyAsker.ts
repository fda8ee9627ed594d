import type { Database } from "../database/database";
import { type Caller, runWithServerRights } from "../tables/caller";
import { RequestError } from "../tables/requestError";

/** The main store of the business that asks. Only who works for the store that the request names gets further. */
export async function identifyAsker(database: Database, caller: Caller): Promise<string> {
  const store = caller.headers["x-tenant-id"] ?? "";
  // Its transaction ends here: the embedded database has one connection, and a model takes its time.
  const [found] = await runWithServerRights(database, caller, (connection) =>
    connection.query<{ business: string }>(
      "select private.business_root($1) as business where $1 in (select private.caller_stores())",
      [store],
    ),
  );
  if (found) return found.business;
  throw new RequestError(403, "FORBIDDEN", "Este equipo no trabaja para la tienda.");
}
