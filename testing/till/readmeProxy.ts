import { execFileSync, spawn, spawnSync } from "node:child_process";
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { connect } from "node:net";
import { join } from "node:path";
import { projectFolder } from "../../backend/server/projectFolder";
import { installDebianPackages } from "../debianPackages";
import { freePort } from "../freePort";

const hasPrograms = () =>
  ["nginx -v", "openssl version"].every((command) => spawnSync("sh", ["-c", command]).status === 0);

/**
 * The proxy of the README in front of a server, word by word but for name, ports and the place of its certificate. Null
 * where nginx isn't installed and can't be.
 */
export async function startReadmeProxy(serverUrl: string, folder: string) {
  if (!hasPrograms() && !installDebianPackages("nginx", "openssl")) return null;
  mkdirSync(folder, { recursive: true });
  const certificate = join(folder, "fullchain.pem");
  const key = join(folder, "privkey.pem");
  const names = ["-subj", "/CN=localhost", "-addext", "subjectAltName=DNS:localhost"];
  const request = ["req", "-x509", "-newkey", "rsa:2048", "-nodes", "-days", "2", ...names];
  execFileSync("openssl", [...request, "-keyout", key, "-out", certificate], { stdio: "ignore" });

  const readme = readFileSync(join(projectFolder, "README.md"), "utf8");
  const port = freePort();
  const example = (/```nginx\n(.*?)```/s.exec(readme)?.[1] ?? "")
    .replaceAll("/etc/letsencrypt/live/caja.mi-negocio.pe", folder)
    .replace("caja.mi-negocio.pe", "localhost")
    .replace("listen 443", `listen 127.0.0.1:${port}`)
    .replace("http://127.0.0.1:4400", serverUrl);
  const places = ["client_body", "proxy", "fastcgi", "uwsgi", "scgi"]
    .map((kind) => `${kind}_temp_path ${join(folder, kind)};`)
    .join("\n");
  const settings = join(folder, "nginx.conf");
  writeFileSync(
    settings,
    `daemon off;
    pid ${join(folder, "nginx.pid")};
    ${process.getuid?.() === 0 ? "user root;" : ""}
    events {}
    http { access_log off; ${places} ${example} }`,
  );
  const errors = join(folder, "errors");
  const nginx = spawn("nginx", ["-e", errors, "-c", settings], { stdio: "inherit" });
  const end = () => nginx.kill("SIGTERM");
  process.once("exit", end); // a test that failed leaves it running
  while (!(await isListening(Number(port)))) {
    if (nginx.exitCode !== null) throw new Error(`nginx ended: ${readFileSync(errors, "utf8")}`);
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  return {
    url: `https://localhost:${port}`,
    /** Its file, for those who must trust it. */
    certificate,
    stop: () => {
      process.off("exit", end);
      end();
    },
  };
}

const isListening = (port: number) =>
  new Promise<boolean>((resolve) => {
    const socket = connect(port, "127.0.0.1", () => resolve(true));
    socket.once("error", () => resolve(false)).once("connect", () => socket.destroy());
  });
