import { randomBytes, randomInt, randomUUID } from "node:crypto";
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { demoBakeryId } from "#admin/demo/demoStoreIds";
import { limaDate } from "#core/calendar";
import type { DeviceIdentity } from "#core/device/deviceIdentity";
import type { Database } from "../database/database";
import type { Settings } from "../settings";
import { demoDevices } from "./demoDevices";
import { startDemoPrinter } from "./demoPrinter";
import { describeDemo } from "./describeDemo";
import { describePlatformDemo, openPlatformDemo } from "./platformDemo";
import { taxAuthorityPage } from "./taxAuthority/taxAuthorityPage";
import { startTestTaxAuthority } from "./taxAuthority/testTaxAuthority";
import { writeDemoBusiness } from "./writeDemoBusiness";

/** What lets people into the demo shop: made when it is filled, and kept in the data folder. */
interface DemoAccess {
  readonly password: string;
  readonly till: DeviceIdentity;
}

/** The demo shop, written into an empty database or found in one that was filled before. */
export async function openDemo(database: Database, settings: Settings) {
  const accessFile = join(settings.dataFolder, "demo.json");
  const { password, till } = await fillOnce(database, settings, accessFile);
  await openPlatformDemo(database, settings, password);
  const { printer, routes } = await startDemoPrinter(settings);
  const authority = await startTestTaxAuthority();
  return {
    routes: routes
      .route("/", demoDevices({ settings, database, till, printer }))
      .route("/", taxAuthorityPage(settings, authority)),
    taxAuthority: authority.addresses,
    describe: async (address: string) =>
      (await describeDemo(database, password, address)) + describePlatformDemo(address),
  };
}

async function fillOnce(
  database: Database,
  { platformCompanyId }: Settings,
  accessFile: string,
): Promise<DemoAccess> {
  const stores = await database.query<{ id: string }>("select id from tenants where id <> $1", [
    platformCompanyId,
  ]);
  if (stores.some(({ id }) => id === demoBakeryId)) {
    return JSON.parse(readFileSync(accessFile, "utf8")) as DemoAccess;
  }
  if (stores.length > 0) {
    throw new Error(
      "--demo fills an empty database, and this one holds a business already. Name a folder for another one in the setting DATA_FOLDER.",
    );
  }
  const access: DemoAccess = {
    password: newPassword(),
    till: { deviceId: randomUUID(), secret: randomBytes(32).toString("base64url") },
  };
  writeFileSync(accessFile, JSON.stringify(access), { mode: 0o600 });
  await writeDemoBusiness(database, access.password, access.till, limaDate(new Date()));
  return access;
}

/** Easy to read and to type, such as "kqrtm-x7p2w". */
function newPassword(): string {
  const letters = "abcdefghjkmnpqrstuvwxyz23456789";
  const word = () => Array.from({ length: 5 }, () => letters[randomInt(letters.length)]).join("");
  return `${word()}-${word()}`;
}
