import { randomBytes, randomUUID } from "node:crypto";
import { groceryDemoCatalog } from "#admin/demo/groceryDemoCatalog";
import { hardwareDemoCatalog } from "#admin/demo/hardwareDemoCatalog";
import type { Product } from "#core/db/records/product";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import { defaultModulesFor } from "#platform/moduleCatalogRules";
import type { Connection, Database } from "../database/database";
import { demoPlatformOwner, type Settings } from "../settings";
import { changeAccount, findAccount } from "../signIn/accounts";
import { hashPassword } from "../signIn/passwords";
import { writeRecords, writeShop } from "./writeDemoShop";

// What whoever runs the platform finds besides the demo's own businesses: shops that need her. Nobody works in them.

const hardwareStoreId = "tenant-demo-el-tornillo";
const pharmacyId = "tenant-demo-botica-sol";

interface Neighbour {
  readonly tenant: Pick<Tenant, "id" | "tradeName" | "taxId" | "businessType"> & Partial<Tenant>;
  readonly administrator: Pick<User, "name" | "email">;
  readonly productsOf?: (storeId: string) => Product[];
}

const neighbours: readonly Neighbour[] = [
  {
    tenant: {
      ...{ id: hardwareStoreId, tradeName: "Ferretería El Tornillo", taxId: "20604312788" },
      ...{ businessType: "FERRETERIA", address: "Av. Argentina 1240", phone: "987650011" },
    },
    administrator: { name: "Marta Salas", email: "marta@tornillo.example" },
    productsOf: hardwareDemoCatalog,
  },
  {
    tenant: {
      ...{ id: pharmacyId, tradeName: "Botica Sol", taxId: "20556781231" },
      ...{ businessType: "FARMACIA", address: "Jr. Huallaga 310", phone: "987650022" },
    },
    administrator: { name: "Julia Campos", email: "julia@boticasol.example" },
  },
  {
    tenant: {
      ...{ id: "tenant-demo-bodega-prueba", tradeName: "Bodega Don Lucho", taxId: "20000000079" },
      ...{ businessType: "BODEGA", isSandbox: true },
    },
    administrator: { name: "Luis Arana", email: "luis@donlucho.example" },
    productsOf: groceryDemoCatalog,
  },
  {
    tenant: {
      ...{ id: "tenant-demo-libreria", tradeName: "Librería El Lápiz", taxId: "20601122333" },
      ...{ businessType: "LIBRERIA", address: "Jr. Puno 525" },
    },
    administrator: { name: "Elsa Ríos", email: "elsa@ellapiz.example" },
  },
];

/** Writes them once, and brings what must be recent up to today at each start. */
export async function openPlatformDemo(
  database: Database,
  { platformCompanyId }: Settings,
  password: string,
): Promise<void> {
  const passwordHash = await hashPassword(password);
  await database.transaction(async (connection) => {
    const owner = await findAccount(connection, "email", demoPlatformOwner);
    if (owner && !owner.passwordHash) {
      await changeAccount(connection, owner.id, { passwordHash, isConfirmed: true });
      await connection.query(
        `update sync_records set data = data || '{"name": "Valeria Nieto"}'
        where tenant_id = $1 and entity = 'users' and data ->> 'email' = $2`,
        [platformCompanyId, demoPlatformOwner],
      );
    }
    const known = await connection.query("select from tenants where id = $1", [hardwareStoreId]);
    if (known.length === 0) await writeNeighbours(connection, passwordHash);
    await keepTillSilent(connection);
    await keepDeviceWaiting(connection);
  });
}

async function writeNeighbours(connection: Connection, passwordHash: string): Promise<void> {
  const now = new Date().toISOString();
  for (const { tenant, administrator, productsOf } of neighbours) {
    const { id, tradeName = "", businessType } = tenant;
    const record: Tenant = {
      ...{ businessName: `${tradeName.toUpperCase()} S.A.C.`, storeName: tradeName, city: "Lima" },
      ...{ isBranch: false, isSandbox: false, activeModules: defaultModulesFor(businessType) },
      ...{ ticketFooter: "¡Gracias por su compra!", createdAt: now, updatedAt: now },
      ...tenant,
    };
    const admin: User = {
      ...{ id: `${id}-admin`, tenantId: id, role: "ADMIN", createdAt: now, ...administrator },
    };
    const isAnswered = id !== pharmacyId;
    await writeShop(
      connection,
      { tenants: [record], users: isAnswered ? [admin] : [], products: productsOf?.(id) ?? [] },
      passwordHash,
      { deviceId: randomUUID(), secret: randomBytes(32).toString("base64url") },
    );
    if (isAnswered) continue;
    await writeRecords(connection, id, "users", [admin]);
    await connection.query(
      "insert into private.tenant_invites (tenant_id, email, role) values ($1, $2, 'ADMIN')",
      [id, admin.email],
    );
  }
  await connection.query("insert into private.other_businesses values ('tenant-demo-libreria')");
}

/** Its last report is three days old, and tells of sales that never arrived. */
const keepTillSilent = (connection: Connection) =>
  connection.query(
    `with till as (
      update terminals set last_seen_at = now() - interval '3 days' where tenant_id = $1 returning id
    )
    insert into private.device_health (terminal_id, reported_at, pending_sales, oldest_pending_sale_at)
    select id, now() - interval '3 days', 7, now() - interval '3 days 2 hours' from till
    on conflict (terminal_id) do update set reported_at = excluded.reported_at,
      oldest_pending_sale_at = excluded.oldest_pending_sale_at`,
    [hardwareStoreId],
  );

/** A request is open for a day. */
const keepDeviceWaiting = (connection: Connection) =>
  connection.query(
    `insert into private.access_requests (tenant_id, device_id, device_digest, nonce_digest, requester_id,
      requester_role, device_name, device_info)
    select $1, $2, '', '', $1 || '-admin', 'ADMIN', 'Caja del almacén',
      '{"osInfo": "Windows", "browserInfo": "Edge", "hardwareSummary": "Intel", "platform": "DESKTOP"}'
    where not exists (
      select from private.access_requests
      where tenant_id = $1 and status = 'PENDING' and expires_at > now())`,
    [hardwareStoreId, randomUUID()],
  );

export const describePlatformDemo = (address: string): string => `
Quien administra la plataforma entra con ${demoPlatformOwner}, con la misma contraseña, desde cualquier navegador:
  ${address.padEnd(37)}su código llega a ${address}/correo
`;
