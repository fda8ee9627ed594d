import type { LocalDatabase } from "#core/db/localDatabase";
import { collectEnvelopes } from "#core/db/recordEnvelope";
import type { IsoTime, TenantId } from "#core/db/records/ids";
import type { AnyRecord } from "#core/db/secretFields";
import type { FileToDeliver } from "../host/saveOrShareFile";

/** Every record of a business that travels, without anybody's secrets. */
export interface TenantBackup {
  readonly format: "zelto-backup";
  readonly version: 1;
  readonly exportedAt: IsoTime;
  /** The business first, then its branches. */
  readonly tenantIds: readonly TenantId[];
  readonly records: Readonly<Record<string, readonly AnyRecord[]>>;
}

export async function buildTenantBackup(
  storeId: TenantId,
  db: LocalDatabase,
): Promise<TenantBackup> {
  const branches = await db.tenants.where({ parentTenantId: storeId }).primaryKeys();
  const tenantIds = [...new Set([storeId, ...branches])];
  const records: Record<string, AnyRecord[]> = {};
  for (const { entity, data } of await collectEnvelopes(db, tenantIds)) {
    records[entity] ??= [];
    records[entity].push(entity === "tenants" ? withoutVoidCodes(data) : data);
  }
  if (records.products) records.products = await withPhotos(db, records.products);
  return {
    format: "zelto-backup",
    version: 1,
    exportedAt: new Date().toISOString(),
    tenantIds,
    records,
  };
}

/** The file stands alone, so each product holds its photo there. */
async function withPhotos(db: LocalDatabase, products: readonly AnyRecord[]): Promise<AnyRecord[]> {
  const photos = await db.photos.bulkGet(products.map(({ imageUrl }) => String(imageUrl)));
  return products.map((product, index) => {
    const photo = photos[index];
    return photo ? { ...product, imageUrl: photo.content } : product;
  });
}

/** Whoever has it can work out every code by which cashiers get around their limits. */
function withoutVoidCodes({ voidCodeSecret: _secret, ...store }: AnyRecord): AnyRecord {
  return store;
}

export function backupFile(backup: TenantBackup, businessName: string): FileToDeliver {
  const name = businessName.replace(/[^A-Za-z0-9_-]+/g, "-").replace(/^-+|-+$/g, "") || "negocio";
  return {
    filename: `respaldo-${name}-${backup.exportedAt.slice(0, 10)}.json`,
    content: JSON.stringify(backup),
    mimeType: "application/json",
  };
}
