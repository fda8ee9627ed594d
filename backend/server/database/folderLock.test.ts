import { spawnSync } from "node:child_process";
import { rmSync, utimesSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { buildServerProgram } from "../../../testing/backend/backendProcess";
import { emptyDataFolder } from "../../../testing/backend/freshData";
import { openShop, salesAt, sell } from "../../../testing/backend/sellingShop";
import { lockFolder } from "./folderLock";

/** The folder of a server whose heart beat that long ago. */
function folderOf(secondsAgo: number): string {
  const folder = emptyDataFolder();
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const lastBeat = new Date(Date.now() - secondsAgo * 1000);
  writeFileSync(lockIn(folder), "another server");
  utimesSync(lockIn(folder), lastBeat, lastBeat);
  return folder;
}

const lockIn = (folder: string) => join(folder, "server.lock");

/** How many of several servers that start together get the folder. */
async function startIn(folder: string, servers = 1): Promise<number> {
  const starts = Array.from({ length: servers }, async () => {
    const lock = await lockFolder(folder);
    onTestFinished(lock.release);
  });
  const results = await Promise.allSettled(starts);
  for (const result of results) {
    if (result.status === "rejected") expect(`${result.reason}`).toContain("Another server is");
  }
  return results.filter(({ status }) => status === "fulfilled").length;
}

test("one server has the folder: whoever's heart beats, or the one that comes after him", async () => {
  const old = folderOf(60);
  expect(await startIn(old)).toBe(1); // and holds it from now on

  const stopping = folderOf(1);
  setTimeout(() => rmSync(lockIn(stopping)), 3000);
  const results = [startIn(old), startIn(folderOf(1), 3), startIn(stopping)];
  expect(await Promise.all(results)).toEqual([0, 1, 1]);
});

let program: Awaited<ReturnType<typeof buildServerProgram>>;
beforeAll(async () => {
  program = await buildServerProgram();
});
afterAll(() => program.remove());

// What two containers see while one replaces the other: each has process numbers of its own.
const container = ["unshare", "--pid", "--fork", "--kill-child", "--mount-proc"];
const hasContainers = spawnSync(container[0] ?? "", [...container.slice(1), "true"]).status === 0;

test("a second container stays out of the folder of the first", async ({ skip }) => {
  skip(!hasContainers, "Only root may give a process numbers of its own, on Linux.");
  const { dataFolder, ...shop } = await openShop();
  const first = await program.start(dataFolder, { launcher: container });
  const second = program.start(dataFolder, { launcher: container });
  await expect(second).rejects.toThrow("Another server is using the folder");
  expect(await sell(first, shop, "sale")).toBe(true);
  await first.kill("SIGKILL");
});

test("a server that stood still while another one took its place stores nothing more", async () => {
  const { dataFolder, ...shop } = await openShop();
  const first = await program.start(dataFolder);
  expect(await sell(first, shop, "before")).toBe(true);
  first.signal("SIGSTOP");
  const second = await program.start(dataFolder);
  const late = sell(first, shop, "late");
  expect(await sell(second, shop, "second")).toBe(true);
  first.signal("SIGCONT");
  expect(await late).toBe(false);
  await first.ended;
  expect(await sell(second, shop, "after")).toBe(true);
  await second.kill("SIGTERM");

  const next = await program.start(dataFolder);
  expect((await salesAt(next, shop)).sort()).toEqual(["after", "before", "second"]);
  await next.kill("SIGTERM");
});
