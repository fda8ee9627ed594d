import { spawnSync } from "node:child_process";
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
import { buildServerProgram } from "../../../testing/backend/backendProcess";
import { emptyDataFolder } from "../../../testing/backend/freshData";
import { openShop, salesAt, sell } from "../../../testing/backend/sellingShop";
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
      await database.transaction(async (connection) => {
        await connection.query("insert into sold values (repeat('x', 1000))");
        await connection.query("update stock set units = units - 1");
      });
      if (existsSync(join(copies, "unfinished"))) soldMeanwhile++;
      if (sale % 20 === 0) await database.query("checkpoint");
    }
  })();
  for (const day of ["2026-12-24", "2026-12-25", "2026-12-26"]) {
    vi.setSystemTime(`${day}T04:30:00-05:00`);
    vi.advanceTimersByTime(3_600_000);
    await vi.waitFor(() => expect(readdirSync(copies)).toContain(day), 60_000);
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

test("on a full disk it says why it doesn't start, and starts once there is room", async ({
  skip,
}) => {
  const { dataFolder, ...shop } = await openShop();
  const disk = emptyDataFolder();
  const isMounted =
    spawnSync("mount", ["-t", "tmpfs", "-o", "size=120m", "zelto-test", disk]).status === 0;
  skip(!isMounted, "Only root may mount a small disk, on Linux.");
  onTestFinished(() => void spawnSync("umount", ["--lazy", disk]));
  spawnSync("cp", ["-r", join(dataFolder, "database"), disk]);
  const server = await program.start(disk);
  expect(await sell(server, shop, "sale")).toBe(true);
  await server.kill("SIGTERM");

  const filler = join(disk, "filler");
  spawnSync("sh", ["-c", 'cat /dev/zero > "$1"', "sh", filler]);
  // No room for the lock; then for that alone.
  for (const freed of [0, 4096]) {
    truncateSync(filler, statSync(filler).size - freed);
    await expect(program.start(disk)).rejects.toThrow("is nearly full: 0 MB are free");
  }
  rmSync(filler);
  const restarted = await program.start(disk);
  expect(await salesAt(restarted, shop)).toEqual(["sale"]);
  await restarted.kill("SIGTERM");
});
