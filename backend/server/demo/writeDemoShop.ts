import type { DemoShop } from "#admin/demo/demoShop";
import { isManagerRole } from "#admin/staff/roleRules";
import { photoName } from "#core/db/photos";
import type { Product } from "#core/db/records/product";
import type { DeviceIdentity } from "#core/device/deviceIdentity";
import type { Connection, Database } from "../database/database";
import { changeAccount, ensureAccount } from "../signIn/accounts";

export const demoTillName = "Caja 1";

/** Stores the shop with its managers' accounts and its first till, all of it or nothing. */
export const writeDemoShop = (
  database: Database,
  shop: DemoShop,
  managersPasswordHash: string,
  till: DeviceIdentity,
): Promise<string> =>
  database.transaction((connection) => writeShop(connection, shop, managersPasswordHash, till));

/** Answers the store's id. */
export async function writeShop(
  connection: Connection,
  shop: StoreLists & Pick<DemoShop, "users">,
  managersPasswordHash: string,
  till: DeviceIdentity,
): Promise<string> {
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
    `select private.register_device($1, private.device_digest($1, $2), $3, $4,
      '{"platform": "DESKTOP"}', null, null)`,
    [till.deviceId, till.secret, storeId, demoTillName],
  );
  return storeId;
}

/** A store's records, by the name of their table: these and any others. */
type StoreLists = Pick<DemoShop, "tenants" | "products">;

/** Registers a store and writes what belongs to it. Answers its id. */
export async function writeStore(connection: Connection, lists: StoreLists): Promise<string> {
  const [store] = lists.tenants;
  if (!store) throw new Error("The demo shop has no store.");
  await connection.query("insert into tenants (id, parent_tenant_id) values ($1, $2)", [
    store.id,
    store.parentTenantId ?? null,
  ]);
  await connection.query("select private.follow_store_record($1::jsonb)", [JSON.stringify(store)]);
  const { products, photos } = setPhotosApart(lists.products);
  for (const [name, content] of photos) {
    await connection.query(
      "insert into private.photos values (private.business_root($1), $2, $3) on conflict do nothing",
      [store.id, name, content],
    );
  }
  for (const [entity, records] of Object.entries({ ...lists, products })) {
    await writeRecords(connection, store.id, entity, records);
  }
  return store.id;
}

/** Writes them as they are now, whether or not they were there. */
export async function writeRecords(
  connection: Connection,
  storeId: string,
  entity: string,
  records: readonly object[],
): Promise<void> {
  await connection.query(
    `select private.put_record($1, $2, record ->> 'id', record)
    from jsonb_array_elements($3::jsonb) record`,
    [storeId, entity, JSON.stringify(records)],
  );
}

/** As devices do it: the products name their photos, which lie beside them. */
function setPhotosApart(products: readonly Product[]) {
  const photos = new Map<string, string>();
  const named = products.map((product) => {
    if (!product.imageUrl) return product;
    const imageUrl = photoName(product.imageUrl);
    photos.set(imageUrl, product.imageUrl);
    return { ...product, imageUrl };
  });
  return { products: named, photos };
}
