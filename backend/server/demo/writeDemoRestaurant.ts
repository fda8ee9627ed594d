import { buildDemoRestaurant } from "#admin/demo/restaurant/demoRestaurant";
import type { IsoTime } from "#core/db/records/ids";
import type { DeviceIdentity } from "#core/device/deviceIdentity";
import type { Database } from "../database/database";
import { hashPassword } from "../signIn/passwords";
import { registerDevice } from "./registerDevice";
import { writeShop } from "./writeDemoShop";

export interface RestaurantDevices {
  readonly restaurantTill: DeviceIdentity;
  readonly kitchen: DeviceIdentity;
  readonly waiterPhone: DeviceIdentity;
}

/** Stores the demo restaurant with its devices, all of it or nothing. */
export async function writeDemoRestaurant(
  database: Database,
  access: { readonly password: string; readonly pins: readonly string[] },
  { restaurantTill, kitchen, waiterPhone }: RestaurantDevices,
  now: IsoTime,
): Promise<void> {
  const tillId = restaurantTill.deviceId;
  const restaurant = await buildDemoRestaurant({ ...access, tillId, now });
  const passwordHash = await hashPassword(access.password);
  await database.transaction(async (connection) => {
    const storeId = await writeShop(connection, restaurant, passwordHash, restaurantTill);
    await registerDevice(connection, { identity: kitchen, storeId, name: "Cocina" });
    await registerDevice(connection, {
      identity: waiterPhone,
      storeId,
      name: "Celular de mozo",
      isWaiterPhone: true,
    });
  });
}
