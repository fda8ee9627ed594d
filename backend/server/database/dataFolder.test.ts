import { spawnSync } from "node:child_process";
import { randomBytes } from "node:crypto";
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  truncateSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { type BackendProcess, buildServerProgram } from "../../../testing/backend/backendProcess";
import { emptyDataFolder } from "../../../testing/backend/freshData";
import { openShop, type Shop, salesAt, sell } from "../../../testing/backend/sellingShop";
import { connectTo } from "../../../testing/backend/testBackend";
import { openDataFolder } from "./dataFolder";
import { openEmbeddedDatabase } from "./embeddedDatabase";

let program: Awaited<ReturnType<typeof buildServerProgram>>;
beforeAll(async () => {
  program = await buildServerProgram();
});
afterAll(() => program.remove());

test("each night it is copied while tills sell; every sale of the copy is whole, and it can be restored", async () => {
  const { dataFolder: folder, ...shop } = await openShop();
  mkdirSync(join(folder, "photos/store"), { recursive: true });
  writeFileSync(join(folder, "photos/store/photo.jpg"), "photo");
  writeFileSync(join(folder, "secret"), "secret");
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval", "Date"] });
  onTestFinished(() => void vi.useRealTimers());

  const database = await openDataFolder(folder);
  await database.run(`
    create table sold (text text);
    create table stock (units int);
    insert into stock values (0)`);
  const copies = join(folder, "copies");
  let isOpen = true;
  let soldMeanwhile = 0;
  const selling = (async () => {
    for (let sale = 1; isOpen; sale++) {
      await database.transaction(
        async (connection) => {
          await connection.query("insert into sold values (repeat('x', 1000))");
          await connection.query("update stock set units = units - 1");
        },
        { name: "till", place: "shop" },
      );
      if (existsSync(join(copies, "unfinished"))) soldMeanwhile++;
      if (sale % 20 === 0) await database.query("checkpoint");
    }
  })();
  for (const day of ["2026-12-24", "2026-12-25", "2026-12-26"]) {
    vi.setSystemTime(`${day}T04:30:00-05:00`);
    vi.advanceTimersByTime(3_600_000);
    await vi.waitFor(() => expect(readdirSync(copies)).toContain(day), 600_000);
  }
  isOpen = false;
  await selling;
  await database.close();

  expect(soldMeanwhile).toBe(0); // else some sales may be there by half
  expect(readdirSync(copies)).toEqual(["2026-12-25", "2026-12-26"]);
  for (const copy of readdirSync(copies).map((day) => join(copies, day))) {
    expect(readdirSync(copy)).toEqual(["database", "photos"]);
    expect(readFileSync(join(copy, "photos/store/photo.jpg"), "utf8")).toBe("photo");
    const restored = await openEmbeddedDatabase(join(copy, "database"));
    const [books] = await restored.query(
      "select (select count(*)::int from sold) as sold, -units as taken from stock",
    );
    expect(books?.sold).toBeGreaterThan(0);
    expect(books?.taken).toBe(books?.sold);
    await restored.close();
  }

  vi.useRealTimers();
  for (const part of ["database", "photos"]) {
    rmSync(join(folder, part), { recursive: true });
    renameSync(join(copies, "2026-12-26", part), join(folder, part));
  }
  const server = await program.start(folder);
  expect(await sell(server, shop, "sale")).toBe(true);
  await server.kill("SIGTERM");
});

/** A shop whose data lie on a disk of 120 MB, with a server that has them open. */
async function openOnSmallDisk(skip: (when: boolean, why: string) => void) {
  const { dataFolder, ...shop } = await openShop();
  const disk = emptyDataFolder();
  const isMounted =
    spawnSync("mount", ["-t", "tmpfs", "-o", "size=120m", "zelto-test", disk]).status === 0;
  skip(!isMounted, "Only root may mount a small disk, on Linux.");
  onTestFinished(() => void spawnSync("umount", ["--lazy", disk]));
  spawnSync("cp", ["-r", join(dataFolder, "database"), disk]);
  const filler = join(disk, "filler");
  return {
    shop,
    disk,
    server: await program.start(disk),
    leave: (bytes: number) => {
      // No more than that: where the small disk is gone already, this is everybody's.
      spawnSync("sh", ["-c", 'head -c 120m /dev/zero > "$1"', "sh", filler]);
      truncateSync(filler, statSync(filler).size - bytes);
    },
    makeRoom: () => rmSync(filler),
  };
}

test("on a full disk it says why it doesn't start, and starts once there is room", async ({
  skip,
}) => {
  const { shop, disk, server, leave, makeRoom } = await openOnSmallDisk(skip);
  expect(await sell(server, shop, "sale")).toBe(true);
  await server.kill("SIGTERM");

  // No room for the lock; then for that alone.
  for (const free of [0, 4096]) {
    leave(free);
    await expect(program.start(disk)).rejects.toThrow("is nearly full: 0 MB are free");
  }
  makeRoom();
  const restarted = await program.start(disk);
  expect(await salesAt(restarted, shop)).toEqual(["sale"]);
  await restarted.kill("SIGTERM");
});

test("without room for its log it ends, and what it answered is there once there is room", async ({
  skip,
}) => {
  const { shop, disk, server, leave, makeRoom } = await openOnSmallDisk(skip);
  let hasEnded = false;
  void server.ended.then(() => {
    hasEnded = true;
  });
  const acknowledged: string[] = [];
  for (let sale = 1; !hasEnded; sale++) {
    leave(12 * 1024 ** 2); // a new file of its log takes 16 MB
    await pushPhoto(server, shop, `photo-${sale}`);
    if (await sell(server, shop, `sale-${sale}`)) acknowledged.push(`sale-${sale}`);
  }

  makeRoom();
  const restarted = await program.start(disk);
  expect(await salesAt(restarted, shop)).toEqual(expect.arrayContaining(acknowledged));
  await restarted.kill("SIGTERM");
});

/** Fills the database's log by a megabyte. */
function pushPhoto({ url }: BackendProcess, { store, till }: Shop, id: string) {
  const photo = `data:image/jpeg;base64,${randomBytes(700_000).toString("base64")}`;
  const data = { id, imageUrl: `photo:${id}` };
  const p_rows = [{ tenant_id: store, entity: "products", id, data, photo }];
  return connectTo(url, till).rpc("push_sync_records", { p_rows });
}
