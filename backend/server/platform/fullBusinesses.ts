import type { Database } from "../database/database";

type FullBusiness = { readonly name: string; readonly used: string; readonly space: string };

/** Names every business that has used most of its space on the disk, or more. */
export async function warnOfFullBusinesses(database: Database): Promise<string[]> {
  const found = await database.query<FullBusiness>(
    `select coalesce(nullif(trade_name, ''), nullif(business_name, ''), id) as name,
      round(used / 1024.0 ^ 3, 1)::text as used, round(space / 1024.0 ^ 3, 1)::text as space
    from public.tenants, private.used_space(id) as used, private.space_of(id) as space
    where parent_tenant_id is null and closed_at is null and used > 0.8 * space
    order by used / space desc`,
  );
  return found.map(
    ({ name, used, space }) =>
      `${name} usa ${used} GB del disco, y hoy le tocan ${space} GB. Con todo usado no entran más fotos suyas, y con el doble tampoco sus ventas. BUSINESS_SPACE_GB da más.`,
  );
}
