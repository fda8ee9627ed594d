import { buildDemoRepairShop } from "#admin/demo/repairShop/demoRepairShop";
import { limaDate } from "#core/calendar";
import type { IsoTime } from "#core/db/records/ids";
import type { DeviceIdentity } from "#core/device/deviceIdentity";
import type { Database } from "../../database/database";
import { hashPassword } from "../../signIn/passwords";
import { tillSeries } from "../demoBusiness";
import { limaMoment } from "../past/storePast";
import { giveSeries, writePast } from "../writeDemoBusiness";
import { demoTillName, writeRecords, writeShop } from "../writeDemoShop";
import { buildRepairPast } from "./buildRepairPast";
import { firstDay } from "./pastRepairs";

/** Stores the demo workshop with its till and its past, all of it or nothing. */
export async function writeDemoRepairShop(
  database: Database,
  password: string,
  till: DeviceIdentity,
  now: IsoTime,
): Promise<void> {
  const today = limaDate(now);
  const shop = await buildDemoRepairShop(password, limaMoment(firstDay(today), 0));
  const passwordHash = await hashPassword(password);
  await database.transaction(async (connection) => {
    const storeId = await writeShop(connection, shop, passwordHash, till);
    const codes = await giveSeries(connection, till, [storeId]);
    const series = tillSeries(shop.tenants, storeId, codes.get(storeId) ?? "");
    const workshopTill = { id: till.deviceId, name: demoTillName, series };
    const { customers, ...past } = await buildRepairPast(shop, workshopTill, now);
    await writeRecords(connection, storeId, "customers", customers);
    await writePast(connection, storeId, past, today);
  });
}
