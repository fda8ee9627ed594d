/*
 * Makes the credentials of a demo device and enters them in the database. Both functions share the
 * identity: whoever calls newIdentity must keep the result, because registerDevice passes it on
 * and returns nothing.
 */
import { randomBytes, randomUUID } from "node:crypto";
import type { TenantId } from "#core/db/records/ids";
import type { DeviceIdentity } from "#core/device/deviceIdentity";
import type { Connection } from "../database/database";

/**
 * The 32 random bytes become 43 base64url characters without padding.
 */
export const newIdentity = (): DeviceIdentity => ({
  deviceId: randomUUID(),
  secret: randomBytes(32).toString("base64url"),
});

interface NewDevice {
  readonly identity: DeviceIdentity;
  readonly storeId: TenantId;
  readonly name: string;
  /** Takes orders and doesn't charge. */
  readonly isWaiterPhone?: boolean;
}

/** Lets a device in as an administrator would. */
export async function registerDevice(
  connection: Connection,
  { identity, storeId, name, isWaiterPhone = false }: NewDevice,
): Promise<void> {
  // The database computes the digest from id and secret, and register_device receives that digest
  // in place of the secret.
  await connection.query(
    `select private.register_device($1, private.device_digest($1, $2), $3, $4,
      jsonb_build_object('platform', $5::text), $6, null)`,
    [
      identity.deviceId,
      identity.secret,
      storeId,
      name,
      isWaiterPhone ? "ANDROID" : "DESKTOP",
      isWaiterPhone ? "" : null,
    ],
  );
}
