/*
 * Writes a made-up history of the platform into its log, counted back from the moment it runs. One
 * table holds deeds that happened once, the other those that come back every few days; both are
 * spread out into single lines, given a time and inserted in one statement. It doesn't look for an
 * earlier history, so a second call would add the lines again: openPlatformDemo checks that first.
 */
import {
  demoBakeryId,
  demoBranchId,
  demoRepairShopId,
  demoRestaurantId,
} from "#admin/demo/demoStoreIds";
import { addDays, limaDate } from "#core/calendar";
import type { Connection } from "../database/database";
import { demoPlatformOwner } from "../settings";

/**
 * Sets how far back the repeated deeds go; the others carry their own age. openPlatformDemo knows
 * the log by a line older than 30 days, so some must stay older than that, or every start would
 * write it again.
 */
const days = 40;
const elena = "elena@espiguita.example";
const patricia = "patricia@rescate.example";
const marta = "marta@tornillo.example";
const hardwareStoreId = "tenant-demo-el-tornillo";
const bookshopId = "tenant-demo-libreria";

/** What somebody did, or a till by itself: null. */
type Deed = readonly [action: string, storeId: string, actor: string | null, after?: object];

/**
 * Deeds that have more to tell spread this and add their own keys, such as status or from.
 */
const till = { terminalId: "", deviceName: "Caja 1" };

/** What happened once, by how many days ago that was. */
const once: readonly (readonly [daysAgo: number, ...deed: Deed])[] = [
  [40, "TENANT_CREATE", demoBakeryId, demoPlatformOwner],
  [40, "DEVICE_APPROVE", demoBakeryId, elena, till],
  [38, "BRANCH_CREATE", demoBranchId, elena],
  [37, "PACK_BARCODES_APPLY", demoBakeryId, demoPlatformOwner, { pack: "PE_RETAIL", updated: 38 }],
  [35, "TENANT_CREATE", hardwareStoreId, demoPlatformOwner],
  [35, "DEVICE_APPROVE", hardwareStoreId, marta, till],
  [33, "TENANT_CREATE", demoRestaurantId, demoPlatformOwner],
  [30, "TENANT_SET_REAL", demoRestaurantId, demoPlatformOwner, { isSandbox: false }],
  [28, "TENANT_CREATE", demoRepairShopId, patricia],
  [28, "DEVICE_APPROVE", demoRepairShopId, patricia, till],
  [27, "TENANT_TAX_ID_CHANGE", demoRepairShopId, patricia, { taxId: "20000000125" }],
  [24, "TENANT_CREATE", bookshopId, demoPlatformOwner],
  [21, "TENANT_CREATE", "tenant-demo-botica-sol", demoPlatformOwner],
  [19, "TENANT_DELETE", "Bazar de Prueba", demoPlatformOwner],
  [16, "DEVICE_REASSIGN", demoBranchId, demoPlatformOwner, { ...till, from: demoBakeryId }],
  [13, "TENANT_CLOSE", "Cevichería El Muelle", demoPlatformOwner],
  [12, "USER_ROLE_CHANGE", demoBakeryId, elena, { role: "SUPERVISOR", before: "CASHIER" }],
  [9, "TENANT_IGV", demoRestaurantId, demoPlatformOwner, { reason: "Ley 31556" }],
  [6, "DEVICE_STATUS", hardwareStoreId, marta, { ...till, status: "SUSPENDED" }],
  [6, "DEVICE_STATUS", hardwareStoreId, marta, { ...till, status: "APPROVED" }],
  [4, "DEVICE_DELETE", demoRepairShopId, patricia, { deviceName: "Caja vieja" }],
  [1, "TENANT_MODULES", hardwareStoreId, demoPlatformOwner],
  [0, "TENANT_CREATE", "tenant-demo-bodega-prueba", demoPlatformOwner],
];

/** What happens again every so many days. */
const often: readonly (readonly [everyDays: number, ...deed: Deed])[] = [
  [1, "ADMIN_REMOTE_LOGIN", demoBakeryId, elena],
  [3, "ADMIN_REMOTE_LOGIN", demoRepairShopId, patricia],
  [4, "SYNC_DELETE", demoBakeryId, elena, { entity: "products", count: 2 }],
  [5, "SYNC_DELETE", demoRestaurantId, null, { entity: "recipes", count: 1 }],
  [7, "SYNC_REJECTED", bookshopId, null, { entity: "users", id: "", reason: "WAITER_SCOPE" }],
  [9, "TENANT_MODULES", demoBakeryId, demoPlatformOwner],
  [10, "ADMIN_DEVICE_TRUSTED", demoBakeryId, elena],
];

/** Forty days of the platform's log, in place of the lines that filling the demo left. */
export async function writePlatformLog(connection: Connection): Promise<void> {
  const now = Date.now();
  // Every 7 days gives 6 lines, from 0 to 35 days ago, since 40 / 7 is rounded up.
  const repeated = often.flatMap(([everyDays, ...deed]) =>
    Array.from(
      { length: Math.ceil(days / everyDays) },
      (_, index) => [index * everyDays, ...deed] as const,
    ),
  );
  // Steps of 47 minutes, wrapped at 660, fall between 08:00 and 18:59 in Lima. The place in the
  // list decides the minute: the suspension, at 18, gets 11:06 and the approval after it 11:53. A
  // row added above them shifts both, and a wrap between two could turn their order round. A time
  // still to come is replaced by one just before now, a second earlier for each place.
  const lines = [...once, ...repeated].map(([daysAgo, action, store, actor, after], index) => ({
    // Some time of a working day, and never in the future.
    at: Math.min(
      Date.parse(`${addDays(limaDate(now), -daysAgo)}T08:00:00-05:00`) +
        ((index * 47) % 660) * 60_000,
      now - index * 1000,
    ),
    ...{ action, store, actor, after },
  }));
  // Must come before the insert, because some of the new lines have no actor either and would be
  // deleted too.
  await connection.query("delete from private.platform_log where actor_email is null");
  // The left join keeps deeds whose store has no row in tenants: "Bazar de Prueba" then serves as
  // its own name. A deed without details loses its after key in the JSON and gets null. The times
  // are in milliseconds, hence the division.
  await connection.query(
    `insert into private.platform_log (created_at, action, store_id, store_name, actor_email, after_data)
    select to_timestamp(line.at / 1000.0), line.action, line.store, coalesce(s.trade_name, line.store), line.actor,
      line.after
    from json_to_recordset($1::json) as line (at bigint, action text, store text, actor text, after jsonb)
    left join tenants s on s.id = line.store
    order by line.at`,
    [JSON.stringify(lines)],
  );
}
