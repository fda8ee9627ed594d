import { execFileSync } from "node:child_process";

const ask =
  "const server = require('net').createServer().listen(0, '127.0.0.1', () => { console.log(server.address().port); server.close(); })";

/** A port that nobody uses now. Several test runs can go on side by side. */
export const freePort = (): string =>
  execFileSync(process.execPath, ["-e", ask], { encoding: "utf8" }).trim();
