import { execFileSync, spawn } from "node:child_process";
import { once } from "node:events";
import { chmodSync, existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { installDebianPackages } from "../debianPackages";

const program = "/usr/sbin/cupsd";

/** A print spooler of the test's own, which this process and those that it starts use from now on. */
export async function startTestCups(queues: Readonly<Record<string, string>>) {
  if (!existsSync(program) && !installDebianPackages("cups")) {
    throw new Error("Install CUPS for these tests.");
  }
  const folder = mkdtempSync(join(tmpdir(), "zelto-cups-"));
  chmodSync(folder, 0o755);
  for (const name of ["spool", "cache", "state", "log", "ssl"]) mkdirSync(join(folder, name));
  const socket = join(folder, "cups.sock");
  writeFileSync(
    join(folder, "cupsd.conf"),
    `Listen ${socket}
Browsing No
WebInterface No
<Policy default>
<Limit All>
Order deny,allow
</Limit>
</Policy>
`,
  );
  writeFileSync(
    join(folder, "cups-files.conf"),
    `ServerRoot ${folder}
RequestRoot ${folder}/spool
CacheDir ${folder}/cache
StateDir ${folder}/state
ErrorLog ${folder}/log/error
AccessLog ${folder}/log/access
PageLog ${folder}/log/page
ServerKeychain ${folder}/ssl
SystemGroup root
`,
  );
  const files = ["-c", join(folder, "cupsd.conf"), "-s", join(folder, "cups-files.conf")];
  const spooler = spawn(program, ["-f", ...files], { stdio: "ignore" });
  while (!existsSync(socket)) await wait(50);
  process.env.CUPS_SERVER = socket;
  for (const [name, address] of Object.entries(queues)) {
    execFileSync("lpadmin", ["-p", name, "-v", address, "-E"], { stdio: "ignore" });
  }
  return {
    /** The jobs that wait in a queue, one a line. */
    waiting: (queue: string) => execFileSync("lpstat", ["-o", queue], { encoding: "utf8" }),
    stop: async () => {
      const ended = once(spooler, "exit");
      spooler.kill();
      await ended;
      rmSync(folder, { recursive: true });
    },
  };
}
