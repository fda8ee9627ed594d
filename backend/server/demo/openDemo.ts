/*
 * Fills an empty database with a bakery, a restaurant and a repair shop, or finds them there from
 * an earlier start, and then brings up what the demo needs around them. The filling comes first
 * because it yields the access data: its password also opens the platform demo, and the device
 * routes and the printed description are made from it. That data lives in a JSON file in the data
 * folder, so a later start lets people in with the same password, PINs and device identities.
 */
import { randomInt } from "node:crypto";
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { demoBakeryId, demoRepairShopId, demoRestaurantId } from "#admin/demo/demoStoreIds";
import { demoWaiters } from "#admin/demo/restaurant/demoRestaurant";
import type { DeviceIdentity } from "#core/device/deviceIdentity";
import type { Database } from "../database/database";
import type { Settings } from "../settings";
import { demoDevices } from "./demoDevices";
import { startDemoPrinter } from "./demoPrinter";
import { describeDemo } from "./describeDemo";
import { describePlatformDemo, openPlatformDemo } from "./platformDemo";
import { newIdentity } from "./registerDevice";
import { writeDemoRepairShop } from "./repairShop/writeDemoRepairShop";
import { taxAuthorityPage } from "./taxAuthority/taxAuthorityPage";
import { startTestTaxAuthority } from "./taxAuthority/testTaxAuthority";
import { writeDemoBusiness } from "./writeDemoBusiness";
import { type RestaurantDevices, writeDemoRestaurant } from "./writeDemoRestaurant";

/** What lets people into the demo businesses: made when they are filled, and kept in the data folder. */
export interface DemoAccess extends RestaurantDevices {
  /**
   * One password serves the bakery, the repair shop and the platform demo alike.
   */
  readonly password: string;
  readonly till: DeviceIdentity;
  readonly workshopTill: DeviceIdentity;
  /** Of the restaurant's waiters, in their order. */
  readonly pins: readonly string[];
}

/** The demo businesses, written into an empty database or found in one that was filled before. */
export async function openDemo(database: Database, settings: Settings) {
  const accessFile = join(settings.dataFolder, "demo.json");
  const access = await fillOnce(database, settings, accessFile);
  await openPlatformDemo(database, settings, access.password);
  const { printer, print, routes } = await startDemoPrinter(settings);
  const authority = await startTestTaxAuthority();
  return {
    routes: routes
      .route("/", demoDevices({ settings, database, access, printer, print }))
      .route("/", taxAuthorityPage(settings, authority)),
    taxAuthority: authority.addresses,
    // The text is put together at each call, because the two addresses come from the caller.
    describe: async (address: string, mailsAddress: string) =>
      (await describeDemo(database, access, address)) + describePlatformDemo(address, mailsAddress),
  };
}

async function fillOnce(
  database: Database,
  { platformCompanyId, dataFolder }: Settings,
  accessFile: string,
): Promise<DemoAccess> {
  // The platform's own company is left out, so a database that holds nothing else still counts as
  // empty.
  const stores = await database.query<{ id: string }>("select id from tenants where id <> $1", [
    platformCompanyId,
  ]);
  const isFilled = (storeId: string) => stores.some(({ id }) => id === storeId);
  // The bakery is the first to be written, so its presence marks a database that the demo has
  // filled. Other stores without it stop the start before anything is written.
  if (stores.length > 0 && !isFilled(demoBakeryId)) {
    throw new Error(
      "--demo fills an empty database, and this one holds a business already. Name a folder for another one in the setting DATA_FOLDER.",
    );
  }
  // A filled bakery needs its file: without it the read throws and the start ends. What the file
  // holds wins over the new values, and only missing keys are added. A file with just a password
  // and a till keeps both and gains the PINs and the other devices.
  const known = isFilled(demoBakeryId) ? JSON.parse(readFileSync(accessFile, "utf8")) : {};
  const access: DemoAccess = { ...newAccess(), ...known };
  // Saved before the stores are written, so a start that breaks off halfway leaves no store whose
  // password is unknown.
  writeFileSync(accessFile, JSON.stringify(access), { mode: 0o600 });
  const now = new Date();
  if (!isFilled(demoBakeryId)) {
    await writeDemoBusiness(database, access.password, access.till, now.toISOString());
  }
  // Each store is checked by itself, so a database that has only the bakery gets the other two at
  // the next start.
  if (!isFilled(demoRestaurantId)) {
    await writeDemoRestaurant(database, access, access, now.toISOString());
  }
  if (!isFilled(demoRepairShopId)) {
    await writeDemoRepairShop(
      database,
      access.password,
      access.workshopTill,
      now.toISOString(),
      dataFolder,
    );
  }
  return access;
}

const newAccess = (): DemoAccess => ({
  password: newPassword(),
  till: newIdentity(),
  workshopTill: newIdentity(),
  restaurantTill: newIdentity(),
  kitchen: newIdentity(),
  waiterPhone: newIdentity(),
  pins: newPins(demoWaiters.length),
});

/** No two are the same: a PIN says who somebody is. */
function newPins(count: number): string[] {
  // The set drops a number drawn twice and the loop draws on, which can end only for a count up to
  // 10,000. A drawn 7 becomes "0007".
  const pins = new Set<string>();
  while (pins.size < count) pins.add(String(randomInt(10_000)).padStart(4, "0"));
  return [...pins];
}

/** Easy to read and to type, such as "kqrtm-x7p2w". */
function newPassword(): string {
  // The letters i, l and o and the digits 0 and 1 are missing, since they are easily taken for one
  // another.
  const letters = "abcdefghjkmnpqrstuvwxyz23456789";
  const word = () => Array.from({ length: 5 }, () => letters[randomInt(letters.length)]).join("");
  return `${word()}-${word()}`;
}
