import { buildDemoRepairShop } from "#admin/demo/repairShop/demoRepairShop";
import { limaDate } from "#core/calendar";
import type { IsoTime } from "#core/db/records/ids";
import type { DeviceIdentity } from "#core/device/deviceIdentity";
import { SealedTexts } from "../../billing/sealedTexts";
import type { Database } from "../../database/database";
import { readSecretFile } from "../../secretFile";
import { hashPassword } from "../../signIn/passwords";
import { PhotoFiles } from "../../workshop/photoFiles";
import { UnlockKeys } from "../../workshop/unlockKeys";
import { tillSeries } from "../demoBusiness";
import { limaMoment } from "../past/storePast";
import { giveSeries, writePast } from "../writeDemoBusiness";
import { demoTillName, writeRecords, writeShop } from "../writeDemoShop";
import { buildRepairPast } from "./buildRepairPast";
import { addCodesAndPhotos } from "./codesAndPhotos";
import { firstDay } from "./pastRepairs";

/** Stores the demo workshop with its till and its past, all of it or nothing. */
export async function writeDemoRepairShop(
  database: Database,
  password: string,
  till: DeviceIdentity,
  now: IsoTime,
  dataFolder: string,
): Promise<void> {
  const today = limaDate(now);
  const shop = await buildDemoRepairShop(password, limaMoment(firstDay(today), 0));
  const passwordHash = await hashPassword(password);
  const unlockKeys = new UnlockKeys(new SealedTexts(readSecretFile(dataFolder, "billing-secret")));
  await database.transaction(async (connection) => {
    const storeId = await writeShop(connection, shop, passwordHash, till);
    const codes = await giveSeries(connection, till, [storeId]);
    const series = tillSeries(shop.tenants, storeId, codes.get(storeId) ?? "");
    const workshopTill = { id: till.deviceId, name: demoTillName, series };
    const { customers, ...past } = await buildRepairPast(shop, workshopTill, now);
    await writeRecords(connection, storeId, "customers", customers);
    const key = await unlockKeys.keyOf(connection, storeId);
    const told = await addCodesAndPhotos(past, key, new PhotoFiles(dataFolder));
    await writePast(connection, storeId, told, today);
  });
}
