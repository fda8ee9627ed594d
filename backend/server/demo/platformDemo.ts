/*
 * Fills the demo's platform with four shops in different states of trouble, together with their
 * tills' reports, a log and a device that waits for approval. openPlatformDemo runs it all in one
 * transaction: the shops and the log are written when they aren't found, while the reports and the
 * waiting device are seen to at each call. The shops come first, because the reports look up their
 * tills and the log looks up their names.
 */
import { randomUUID } from "node:crypto";
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { groceryDemoCatalog } from "#admin/demo/groceryDemoCatalog";
import { hardwareDemoCatalog } from "#admin/demo/hardwareDemoCatalog";
import type { Product } from "#core/db/records/product";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import { defaultModulesFor } from "#platform/moduleCatalogRules";
import type { Connection, Database } from "../database/database";
import { projectFolder } from "../projectFolder";
import { demoPlatformOwner, type Settings } from "../settings";
import { changeAccount, findAccount } from "../signIn/accounts";
import { hashPassword } from "../signIn/passwords";
import { writePlatformLog } from "./platformLog";
import { newIdentity, registerDevice } from "./registerDevice";
import { demoTillName, writeRecords, writeShop } from "./writeDemoShop";

// What whoever runs the platform finds besides the demo's own businesses: shops that need her. Nobody works in them.

const hardwareStoreId = "tenant-demo-el-tornillo";
/**
 * platformLog.ts writes out the same shop ids by itself. If one changes here alone, the log no
 * longer finds that shop's name and shows the id.
 */
const pharmacyId = "tenant-demo-botica-sol";
const trialStoreId = "tenant-demo-bodega-prueba";
const bookshopId = "tenant-demo-libreria";

/**
 * Holds just what sets a shop apart; writeNeighbours adds the rest.
 */
interface Neighbour {
  readonly tenant: Pick<Tenant, "id" | "tradeName" | "taxId" | "businessType"> & Partial<Tenant>;
  readonly administrator: Pick<User, "name" | "email">;
  /**
   * Gets the shop's own id. A shop without it starts with no products.
   */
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
      ...{ id: trialStoreId, tradeName: "Bodega Don Lucho", taxId: "20000000079" },
      ...{ businessType: "BODEGA", isSandbox: true },
    },
    administrator: { name: "Luis Arana", email: "luis@donlucho.example" },
    productsOf: groceryDemoCatalog,
  },
  {
    tenant: {
      ...{ id: bookshopId, tradeName: "Librería El Lápiz", taxId: "20601122333" },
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
  // Hashed before the transaction begins, so that the work doesn't hold it open.
  const passwordHash = await hashPassword(password);
  await database.transaction(async (connection) => {
    const owner = await findAccount(connection, "email", demoPlatformOwner);
    // An owner who already has a password keeps it, so a later start with another password doesn't
    // change hers. Without an owner account this step is passed over.
    if (owner && !owner.passwordHash) {
      await changeAccount(connection, owner.id, { passwordHash, isConfirmed: true });
      // The || merges the name into the stored JSON and leaves its other keys as they are.
      await connection.query(
        `update sync_records set data = data || '{"name": "Valeria Nieto"}'
        where tenant_id = $1 and entity = 'users' and data ->> 'email' = $2`,
        [platformCompanyId, demoPlatformOwner],
      );
    }
    // The hardware store answers for all four, as they are written in one transaction. The select
    // names no columns, but still gives a row for a match, so the length tells whether it is
    // there.
    const known = await connection.query("select from tenants where id = $1", [hardwareStoreId]);
    if (known.length === 0) await writeNeighbours(connection, passwordHash);
    await letTillsReport(connection);
    // A written log reaches back 40 days, so a line older than 30 shows that it is there. The
    // lines that writing the shops leaves are too young to count.
    const [past] = await connection.query(
      "select from private.platform_log where created_at < now() - interval '30 days' limit 1",
    );
    if (!past) await writePlatformLog(connection);
    // Adds a request only if the hardware store has no pending one that is still valid. Once that
    // has run out, the next start adds another, with a new device id.
    await keepDeviceWaiting(connection);
  });
}

async function writeNeighbours(connection: Connection, passwordHash: string): Promise<void> {
  const now = new Date().toISOString();
  for (const { tenant, administrator, productsOf } of neighbours) {
    const { id, tradeName = "", businessType } = tenant;
    // The shop's own values come last and win over the defaults: isSandbox is false here, but the
    // trial store's true replaces it.
    const record: Tenant = {
      ...{ businessName: `${tradeName.toUpperCase()} S.A.C.`, storeName: tradeName, city: "Lima" },
      ...{ isBranch: false, isSandbox: false, activeModules: defaultModulesFor(businessType) },
      ...{ ticketFooter: "¡Gracias por su compra!", createdAt: now, updatedAt: now },
      ...tenant,
    };
    // keepDeviceWaiting puts the same id together in SQL as the one who asks, so the "-admin"
    // ending must stay alike in both.
    const admin: User = {
      ...{ id: `${id}-admin`, tenantId: id, role: "ADMIN", createdAt: now, ...administrator },
    };
    // The pharmacy's administrator hasn't accepted her invitation yet. She is kept out of
    // writeShop, which is handed the password hash, and gets a user record and an open invite
    // instead.
    const isAnswered = id !== pharmacyId;
    await writeShop(
      connection,
      { tenants: [record], users: isAnswered ? [admin] : [], products: productsOf?.(id) ?? [] },
      passwordHash,
      newIdentity(),
    );
    if (isAnswered) continue;
    await writeRecords(connection, id, "users", [admin]);
    await connection.query(
      "insert into private.tenant_invites (tenant_id, email, role) values ($1, $2, 'ADMIN')",
      [id, admin.email],
    );
  }
  await connection.query("insert into private.other_businesses values ($1)", [bookshopId]);
}

/** What a till last told, by how long before the server's start that was. Null: it has never told anything. */
interface Report {
  /**
   * The times are Postgres interval texts, taken off the database's now(): "3 days" becomes the
   * moment three days before this start.
   */
  readonly reported: string | null;
  readonly pushed?: string;
  /**
   * Left out, it goes in as null, and now() minus null is null: no sale is waiting.
   */
  readonly oldestSale?: string;
  readonly sales?: number;
  readonly error?: string;
  /**
   * Left out, the till reports the version in package.json and so looks up to date.
   */
  readonly version?: string;
  readonly platform?: "WINDOWS" | "WEB";
}

const secondTill = "Caja 2";

/** One till of each kind that whoever runs the platform has to tell apart. */
const reports: readonly (readonly [storeId: string, deviceName: string, Report])[] = [
  [
    hardwareStoreId,
    demoTillName,
    { reported: "3 days", pushed: "3 days 2 hours", oldestSale: "3 days 10 minutes", sales: 7 },
  ],
  [
    bookshopId,
    demoTillName,
    {
      ...{ reported: "1 minute", pushed: "5 hours", oldestSale: "5 hours", sales: 12 },
      error: "Sin respuesta de la nube",
    },
  ],
  [bookshopId, secondTill, { reported: "1 minute", pushed: "1 minute" }],
  [
    trialStoreId,
    demoTillName,
    { reported: "2 minutes", pushed: "2 minutes", version: "0.2.9", platform: "WEB" },
  ],
  [pharmacyId, demoTillName, { reported: null }],
];

async function letTillsReport(connection: Connection): Promise<void> {
  // This runs at every start, so the second till is registered only while the bookshop has none of
  // that name.
  const [known] = await connection.query(
    "select from terminals where tenant_id = $1 and device_name = $2",
    [bookshopId, secondTill],
  );
  if (!known) {
    await registerDevice(connection, {
      identity: newIdentity(),
      storeId: bookshopId,
      name: secondTill,
    });
  }
  const { version } = JSON.parse(readFileSync(join(projectFolder, "package.json"), "utf8"));
  for (const [storeId, deviceName, report] of reports) {
    // The pharmacy's till stops here and gets no row in device_health.
    if (!report.reported) continue;
    // The update hands the till's id to the insert, so a name that matches no till writes nothing.
    // For the bookshop's first till, a start at 12:00 gives a report at 11:59 and a last push at
    // 07:00, with 12 sales pending. Later starts find the row by its terminal_id and move its
    // times along instead of adding another.
    await connection.query(
      `with till as (
        update terminals set last_seen_at = now() - $3::interval where tenant_id = $1 and device_name = $2
        returning id
      )
      insert into private.device_health (terminal_id, reported_at, last_push_at, last_push_ms,
        oldest_pending_sale_at, pending_sales, last_error, app_version, app_platform)
      select id, now() - $3::interval, now() - $4::interval, 180, now() - $5::interval, $6, $7, $8, $9 from till
      on conflict (terminal_id) do update set reported_at = excluded.reported_at,
        last_push_at = excluded.last_push_at, oldest_pending_sale_at = excluded.oldest_pending_sale_at,
        pending_sales = excluded.pending_sales, app_version = excluded.app_version`,
      [
        ...[storeId, deviceName, report.reported, report.pushed, report.oldestSale ?? null],
        ...[report.sales ?? 0, report.error ?? null, report.version ?? version],
        report.platform ?? "WINDOWS",
      ],
    );
  }
}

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

/**
 * Names the same login that openPlatformDemo looks up, so the text and the account can't drift
 * apart.
 */
export const describePlatformDemo = (address: string, mailsAddress: string): string => `
Quien administra la plataforma entra con ${demoPlatformOwner}, con la misma contraseña, desde cualquier navegador:
  ${address}
Su código llega a ${mailsAddress}
`;
