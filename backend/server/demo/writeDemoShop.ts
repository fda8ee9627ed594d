import type { DemoShop } from "#admin/demo/demoShop";
import { isManagerRole } from "#admin/staff/roleRules";
import type { DeviceIdentity } from "#core/device/deviceIdentity";
import type { Connection, Database } from "../database/database";
import { changeAccount, ensureAccount } from "../signIn/accounts";

/** Stores the shop with its managers' accounts and its first till, all of it or nothing. */
export function writeDemoShop(
  database: Database,
  shop: DemoShop,
  managersPasswordHash: string,
  till: DeviceIdentity,
): Promise<void> {
  return database.transaction(async (connection) => {
    const storeId = await writeStore(connection, shop);
    for (const { role, email } of shop.users) {
      if (!isManagerRole(role)) continue;
      const { id } = await ensureAccount(connection, email);
      const passwordHash = managersPasswordHash;
      await changeAccount(connection, id, { isConfirmed: true, passwordHash });
      await connection.query(
        "insert into tenant_members (tenant_id, account_id, email, role) values ($1, $2, $3, $4)",
        [storeId, id, email, role],
      );
    }
    await connection.query(
      `select private.register_device($1, private.device_digest($1, $2), $3, 'Caja 1',
        '{"platform": "DESKTOP"}', null, null)`,
      [till.deviceId, till.secret, storeId],
    );
  });
}

async function writeStore(connection: Connection, shop: DemoShop): Promise<string> {
  const [store] = shop.tenants;
  if (!store) throw new Error("The demo shop has no store.");
  await connection.query("insert into tenants (id) values ($1)", [store.id]);
  await connection.query("select private.follow_store_record($1::jsonb)", [JSON.stringify(store)]);
  for (const [entity, records] of Object.entries(shop)) {
    await connection.query(
      `select private.put_record($1, $2, record ->> 'id', record)
      from jsonb_array_elements($3::jsonb) record`,
      [store.id, entity, JSON.stringify(records)],
    );
  }
  return store.id;
}
