import { rmSync } from "node:fs";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { buildServerProgram } from "../../testing/backend/backendProcess";
import { freshDataFolder } from "../../testing/backend/freshData";
import { connectTo, writeTo } from "../../testing/backend/testBackend";
import { openEmbeddedDatabase } from "./database/embeddedDatabase";

test("what the server answered survives being killed at any moment", async () => {
  const dataFolder = await freshDataFolder();
  onTestFinished(() => rmSync(dataFolder, { recursive: true, force: true }));
  const database = await openEmbeddedDatabase(join(dataFolder, "database"));
  const [store = ""] = await writeTo(database).addBusiness();
  const till = await writeTo(database).addDevice(store);
  await database.close();

  const program = await buildServerProgram();
  onTestFinished(program.remove);
  const acknowledged: string[] = [];
  for (const pushes of [1, 7, 30]) {
    const server = await program.start(dataFolder);
    const client = connectTo(server.url, till);
    let killed: Promise<void> | undefined;
    for (let index = 0; ; index++) {
      const id = `sale-${pushes}-${index}`;
      const row = { tenant_id: store, entity: "sales", id, data: { id, tenantId: store } };
      const push = client.rpc("push_sync_records", { p_rows: [row] }).then(({ data }) => data);
      // Ends it while it works on this push.
      if (index === pushes) killed = server.kill("SIGKILL");
      const answer = await push;
      if (answer?.[0]?.updated_at) acknowledged.push(id);
      if (killed) break;
    }
    await killed;
  }

  const server = await program.start(dataFolder);
  const { data } = await connectTo(server.url, till)
    .from("sync_records")
    .select("id")
    .eq("entity", "sales");
  await server.kill("SIGTERM");
  expect(acknowledged.length).toBeGreaterThanOrEqual(38);
  expect(data?.map(({ id }) => id)).toEqual(expect.arrayContaining(acknowledged));
});
