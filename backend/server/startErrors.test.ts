import { once } from "node:events";
import { rmSync, writeFileSync } from "node:fs";
import { type AddressInfo, createServer } from "node:net";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { emptyDataFolder } from "../../testing/backend/freshData";
import { projectFolder } from "./projectFolder";
import { readSecretFile } from "./secretFile";
import { startAdvice } from "./startErrors";

const failToListen = async (port: number, host: string): Promise<unknown> => {
  const [error] = await once(createServer().listen(port, host), "error").catch((cause) => [cause]);
  return error;
};

test("a taken port and a wrong HOST are named, with what to do", async () => {
  const other = createServer().listen(0, "127.0.0.1");
  await once(other, "listening");
  const { port } = other.address() as AddressInfo;
  const taken = await failToListen(port, "127.0.0.1");
  other.close();
  expect(startAdvice(taken, false)).toBe(
    `Port ${port} is taken: stop what uses it, or set another PORT in .env`,
  );
  expect(startAdvice(taken, true)).toContain(`PORT=${port + 100} npm start -- --demo`);
  expect(startAdvice(await failToListen(0, "192.0.2.1"), false)).toMatch(/^HOST names 192.0.2.1,/);
  expect(startAdvice(await failToListen(0, "no.invalid"), false)).toMatch(/^HOST names no.inv/);
});

/** Tests may run as root, who is refused nothing. */
const refused = (about: object) =>
  Object.assign(new Error("permission denied"), { code: "EACCES", ...about });

test("what is refused is about the port, or about who owns the folder", () => {
  const lock = (folder: string) => refused({ syscall: "open", path: join(folder, "server.lock") });
  const port = refused({ syscall: "listen", port: 80 });
  expect(startAdvice(port, false)).toMatch(/^Port 80 is kept/);
  const folderToGive = (folder: string) =>
    /chown -R \d+ (.*)$/.exec(startAdvice(lock(folder), false) ?? "")?.[1];
  expect(folderToGive(join(projectFolder, "data"))).toBe(projectFolder);
  expect(folderToGive(`${projectFolder}-data`)).toBe(`${projectFolder}-data`);
  expect(startAdvice(new Error("PORT is a number such as 4400."), false)).toBeUndefined();
});

test("nothing is signed with a secret that a full disk has left empty", () => {
  const folder = emptyDataFolder();
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const secret = readSecretFile(folder, "secret");
  expect(readSecretFile(folder, "secret")).toBe(secret);
  writeFileSync(join(folder, "secret"), "");
  expect(() => readSecretFile(folder, "secret")).toThrow("is empty");
});
