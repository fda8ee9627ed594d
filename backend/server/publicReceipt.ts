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

/** A sale of a thousand lines stays below. Anybody may open a link as often as he likes, and all shops wait meanwhile. */
const longestRecord = 1024 * 1024;

async function findSale(database: Database, token: string) {
  const rows = await database.query<{ sale: Sale | null; store: Tenant | null }>(
    `select
      case when pg_column_size(s.data) < $2 and octet_length(s.data::text) < $2 then s.data end as sale,
      case when pg_column_size(t.data) < $2 then t.data - 'logoUrl' end as store
    from sync_records s
    left join sync_records t on t.entity = 'tenants' and t.tenant_id = s.tenant_id and t.id = s.tenant_id
    where s.entity = 'sales' and length(s.data ->> 'receiptToken') = 22
      and s.data ->> 'receiptToken' = $1
    limit 2`,
    [token, longestRecord],
  );
  // Tokens are random: a second sale with the same one was made by somebody who wants to pass for the first.
  const [row, copy] = rows;
  return row?.sale && !copy ? { ...row, sale: row.sale } : null;
}
