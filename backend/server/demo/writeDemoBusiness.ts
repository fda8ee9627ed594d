import { addDays, limaDate } from "#core/calendar";
import type { IsoTime, TenantId } from "#core/db/records/ids";
import type { DeviceIdentity } from "#core/device/deviceIdentity";
import type { Connection, Database } from "../database/database";
import { hashPassword } from "../signIn/passwords";
import { buildDemoBusiness, buildDemoPast, type SecondTill } from "./demoBusiness";
import { limaMoment } from "./past/storePast";
import { newIdentity, registerDevice } from "./registerDevice";
import { demoTillName, writeRecords, writeShop, writeStore } from "./writeDemoShop";

/** Stores the demo shop with its branch and the past of both, all of it or nothing. */
export async function writeDemoBusiness(
  database: Database,
  password: string,
  till: DeviceIdentity,
  now: IsoTime,
): Promise<void> {
  const today = limaDate(now);
  const business = await buildDemoBusiness(password, today);
  const managersPasswordHash = await hashPassword(password);
  await database.transaction(async (connection) => {
    const shopId = await writeShop(connection, business.shop, managersPasswordHash, till);
    const storeIds = [shopId, await writeStore(connection, business.branch)];
    const past = await buildDemoPast(
      business,
      { id: till.deviceId, name: demoTillName },
      await giveSeries(connection, till, storeIds),
      now,
      await addSecondTill(connection, shopId),
    );
    for (const [storeId, { customers, ...records }] of past) {
      await writeRecords(connection, storeId, "customers", customers);
      await writePast(connection, storeId, records, today);
    }
  });
}

/** Nobody can open it any more: it only has a past. */
async function addSecondTill(connection: Connection, storeId: TenantId): Promise<SecondTill> {
  const till = newIdentity();
  const name = "Caja 2";
  await registerDevice(connection, { identity: till, storeId, name });
  const codes = await giveSeries(connection, till, [storeId]);
  return { id: till.deviceId, name, code: codes.get(storeId) ?? "" };
}

/** The codes that the till itself gets when it asks: its next sale goes on from the last number. */
export async function giveSeries(
  connection: Connection,
  { deviceId }: DeviceIdentity,
  storeIds: readonly TenantId[],
): Promise<ReadonlyMap<TenantId, string>> {
  const codes = new Map<TenantId, string>();
  for (const storeId of storeIds) {
    const [given] = await connection.query<{ code: string }>(
      "select private.give_series_code($1, $2) as code",
      [deviceId, storeId],
    );
    if (given) codes.set(storeId, given.code);
  }
  return codes;
}

/**
 * As if all of it had arrived last night, each record at a time of its own. Written as of now, it would be fetched
 * again and again: devices always ask anew for the last two minutes of what they know.
 */
export async function writePast(
  connection: Connection,
  storeId: TenantId,
  past: Readonly<Record<string, readonly object[]>>,
  today: string,
): Promise<void> {
  const lastNight = limaMoment(addDays(today, -1), 22 * 60);
  let written = 0;
  for (const [entity, records] of Object.entries(past)) {
    await connection.query(
      `insert into sync_records (tenant_id, entity, id, data, updated_at)
      select $1, $2, record ->> 'id', record,
        $3::timestamptz + ($4::integer + place) * interval '1 microsecond'
      from jsonb_array_elements($5::jsonb) with ordinality as list (record, place)`,
      [storeId, entity, lastNight, written, JSON.stringify(records)],
    );
    written += records.length;
  }
}
