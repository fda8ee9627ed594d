import { rmSync } from "node:fs";
import { join } from "node:path";
import { onTestFinished } from "vitest";
import type { Database } from "../../backend/server/database/database";
import { openEmbeddedDatabase } from "../../backend/server/database/embeddedDatabase";
import type { BackendProcess } from "./backendProcess";
import { freshDataFolder } from "./freshData";
import { connectTo, type TestDevice, writeTo } from "./testBackend";

/** A shop with one till, for servers that are processes of their own. */
export interface Shop {
  readonly store: string;
  readonly till: TestDevice;
}

export async function addShop(database: Database): Promise<Shop> {
  const [store = ""] = await writeTo(database).addBusiness();
  const till = await writeTo(database).addDevice(store);
  await database.close();
  return { store, till };
}

/** In a data folder of its own, which no server has open yet. */
export async function openShop(): Promise<Shop & { dataFolder: string }> {
  const dataFolder = await freshDataFolder();
  onTestFinished(() => rmSync(dataFolder, { recursive: true, force: true }));
  return {
    dataFolder,
    ...(await addShop(await openEmbeddedDatabase(join(dataFolder, "database")))),
  };
}

/** Whether the server answers that it has the sale. */
export async function sell(
  { url }: BackendProcess,
  { store, till }: Shop,
  id: string,
): Promise<boolean> {
  const row = { tenant_id: store, entity: "sales", id, data: { id, tenantId: store } };
  const { data } = await connectTo(url, till).rpc("push_sync_records", { p_rows: [row] });
  return Boolean(data?.[0]?.updated_at);
}

export async function salesAt({ url }: BackendProcess, { till }: Shop): Promise<string[]> {
  const sales = connectTo(url, till).from("sync_records").select("id").eq("entity", "sales");
  return ((await sales).data ?? []).map(({ id }) => id);
}
