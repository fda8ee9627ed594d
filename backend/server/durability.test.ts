/*
 * Runs the built server program on one data folder, kills it in the middle of a sale and a photo
 * upload in each of three rounds, and starts it a fourth time to compare what it kept with what it
 * had answered.
 */
import { expect, onTestFinished, test } from "vitest";
import { buildServerProgram } from "../../testing/backend/backendProcess";
import { openShop, salesAt, sell } from "../../testing/backend/sellingShop";
import { deviceHeaders } from "../../testing/backend/testBackend";

test("what the server answered survives being killed at any moment", async () => {
  const { dataFolder, ...shop } = await openShop();
  const { store, till } = shop;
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
    let killed: Promise<void> | undefined;
    for (let index = 0; ; index++) {
      const id = `sale-${pushes}-${index}`;
      const upload = keepPhoto(server.url, id);
      // Neither the photo nor the sale is awaited yet, so both requests are already under way when
      // the kill comes.
      const push = sell(server, shop, id);
      // Ends it while it works on this push.
      if (index === pushes) killed = server.kill("SIGKILL");
      if (await push) acknowledged.push(id);
      await upload;
      if (killed) break;
    }
    await killed;
  }

  const server = await program.start(dataFolder);
  const stored = await salesAt(server, shop);
  for (const id of sent) {
    const answer = await ask(server.url, id);
    const { byteLength } = await answer.arrayBuffer();
    const isWhole = answer.ok && byteLength === photo.length;
    // A photo that was answered with success must be there in full. One that was cut off may be
    // there in full or not at all, but a shortened one fails in either case.
    expect(isWhole || (answer.status === 404 && !kept.includes(id)), id).toBe(true);
  }
  await server.kill("SIGTERM");
  // The rounds complete 1 + 7 + 30 = 38 pushes before the one that is interrupted; that last one
  // may or may not get its answer.
  expect(acknowledged.length).toBeGreaterThanOrEqual(38);
  expect(stored).toEqual(expect.arrayContaining(acknowledged));
});
