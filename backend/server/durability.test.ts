import { rmSync } from "node:fs";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { buildServerProgram } from "../../testing/backend/backendProcess";
import { freshDataFolder } from "../../testing/backend/freshData";
import { connectTo, deviceHeaders, writeTo } from "../../testing/backend/testBackend";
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
  const photo = new Uint8Array(900_000).fill(7);
  photo.set([0xff, 0xd8, 0xff]);
  const sent: string[] = [];
  const kept: string[] = [];
  const ask = (url: string, id: string, options: RequestInit = {}) =>
    fetch(`${url}/api/service/photos/${store}/orden/${id}`, {
      ...options,
      headers: { ...deviceHeaders(till), "x-tenant-id": store },
    });
  const keepPhoto = async (url: string, id: string) => {
    sent.push(id);
    const answer = await ask(url, id, { method: "PUT", body: photo }).catch(() => null);
    if (answer?.ok) kept.push(id);
  };
  for (const pushes of [1, 7, 30]) {
    const server = await program.start(dataFolder);
    const client = connectTo(server.url, till);
    let killed: Promise<void> | undefined;
    for (let index = 0; ; index++) {
      const id = `sale-${pushes}-${index}`;
      const row = { tenant_id: store, entity: "sales", id, data: { id, tenantId: store } };
      const upload = keepPhoto(server.url, id);
      const push = client.rpc("push_sync_records", { p_rows: [row] }).then(({ data }) => data);
      // Ends it while it works on this push.
      if (index === pushes) killed = server.kill("SIGKILL");
      const answer = await push;
      await upload;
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
  for (const id of sent) {
    const answer = await ask(server.url, id);
    const { byteLength } = await answer.arrayBuffer();
    const isWhole = answer.ok && byteLength === photo.length;
    expect(isWhole || (answer.status === 404 && !kept.includes(id)), id).toBe(true);
  }
  await server.kill("SIGTERM");
  expect(acknowledged.length).toBeGreaterThanOrEqual(38);
  expect(data?.map(({ id }) => id)).toEqual(expect.arrayContaining(acknowledged));
});
