import { execFileSync } from "node:child_process";

// As text: browser tests ask for colours, and a number would come with them.
const ask =
  "const server = require('net').createServer().listen(0, '127.0.0.1', () => { console.log(String(server.address().port)); server.close(); })";

/** A port that nobody uses now. Several test runs can go on side by side. */
export const freePort = (): string =>
  execFileSync(process.execPath, ["-e", ask], { encoding: "utf8" }).trim();
