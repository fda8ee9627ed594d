import type { LocalDatabase } from "#core/db/localDatabase";
import { forgetUnusedPhotos } from "#core/db/photos";
import type { TenantId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";
import { syncedEntities } from "#core/db/syncedEntities";
import { recordsOfStores } from "#core/sync/recordStores";
import { assertNotProtectedTenant, protectedCompany } from "./protectedCompany";

/** Whose rows name their store themselves. People are left out: some of them stay. */
const storeTables = [
  ...syncedEntities.filter((entity) => entity !== "users"),
  "invoiceScanDrafts",
  "servicePhotos",
  "syncQueue",
  "terminals",
];

/**
 * Erases a store and its branches from this device, whole or not at all. The platform's own people move to its main
 * company; documents still on their way to the tax authority stay.
 */
export async function deleteTenantChain(
  db: LocalDatabase,
  tenantId: TenantId,
  protectedOnes = protectedCompany,
): Promise<void> {
  if (!tenantId) return;
  const branches = await db.tenants.where({ parentTenantId: tenantId }).primaryKeys();
  const chain = [...new Set([tenantId, ...branches])];
  for (const storeId of chain) assertNotProtectedTenant(storeId, protectedOnes);

  const tables = ["tenants", "photos", "users", "saleItems", "recipeIngredients", ...storeTables];
  await db.transaction("rw", tables, async () => {
    const ofChain = (table: string) => db.table(table).where("tenantId").anyOf(chain);
    const deleteChildren = async (table: string, parentKey: string, parents: string) => {
      const parentIds = await ofChain(parents).primaryKeys();
      await db.table(table).where(parentKey).anyOf(parentIds).delete();
    };
    await deleteChildren("saleItems", "saleId", "sales");
    await deleteChildren("recipeIngredients", "recipeId", "recipes");
    for (const table of storeTables) await recordsOfStores(db, table, chain).delete();

    const { mainTenantId } = protectedOnes;
    const isPlatformOwner = ({ role }: User) => role === "SUPERADMIN";
    await ofChain("users")
      .and((user) => !isPlatformOwner(user))
      .delete();
    if (mainTenantId) await ofChain("users").modify({ tenantId: mainTenantId });
    await db.tenants.bulkDelete(chain);
    await forgetUnusedPhotos(db);
  });
}
