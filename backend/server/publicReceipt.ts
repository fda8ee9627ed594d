import { Hono } from "hono";
import type { Sale } from "#core/db/records/sale";
import type { Tenant } from "#core/db/records/tenant";
import { buildReceiptModel } from "#documents/receipt/receiptModel";
import type { Database } from "./database/database";
import { notHereYetPage, receiptPage } from "./publicReceiptPage";
import type { ServerEnv } from "./serverEnv";

/** The page behind a receipt's link. Whoever has the link sees that one receipt, and nothing else of the sale. */
export function publicReceipt(database: Database): Hono<ServerEnv> {
  const routes = new Hono<ServerEnv>();
  routes.get("/b/:token", async (context) => {
    context.header("X-Robots-Tag", "noindex, nofollow");
    context.header("Cache-Control", "private, no-cache");
    const found = await findSale(database, context.req.param("token"));
    return found
      ? context.html(receiptPage(buildReceiptModel(found.sale, found.store)))
      : context.html(notHereYetPage(), 404);
  });
  return routes;
}

async function findSale(database: Database, token: string) {
  const rows = await database.query<{ sale: Sale; store: Tenant | null }>(
    `select s.data as sale, t.data as store
    from sync_records s
    left join sync_records t on t.entity = 'tenants' and t.tenant_id = s.tenant_id and t.id = s.tenant_id
    where s.entity = 'sales' and length(s.data ->> 'receiptToken') = 22
      and s.data ->> 'receiptToken' = $1
    limit 2`,
    [token],
  );
  // Tokens are random: a second sale with the same one was made by somebody who wants to pass for the first.
  const [row, copy] = rows;
  return row && !copy ? row : null;
}
