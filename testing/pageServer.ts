import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { Hono } from "hono";
import { secureHeaders } from "hono/secure-headers";

import { appFiles, contentSecurityPolicy } from "../backend/server/appFiles";
import { projectFolder } from "../backend/server/projectFolder";
import type { ServerEnv } from "../backend/server/serverEnv";

const backendPath = /^\/(auth|rest|functions|realtime)\/v1\//;

/**
 * Serves the built pages to a whole run of browser tests. Nothing stands behind them: to the application, the
 * connection to its backend is broken. Tests that need one start it themselves (`backend/backendFixture.ts`).
 */
export default async function servePages(): Promise<() => void> {
  const pages = new Hono<ServerEnv>();
  pages.use(secureHeaders({ contentSecurityPolicy, strictTransportSecurity: false }));
  pages.route("/", appFiles(join(projectFolder, "dist/test-app")));
  // Each test fetches hundreds of files, always the same ones.
  const answers = new Map<string, ReturnType<typeof answerTo>>();
  async function answerTo(path: string) {
    const answer = await pages.request(path);
    return {
      status: answer.status,
      headers: Object.fromEntries(answer.headers),
      body: Buffer.from(await answer.arrayBuffer()),
    };
  }
  const server = createServer(async (request, response) => {
    const [path = "/"] = (request.url ?? "/").split("?");
    if (backendPath.test(path)) {
      request.socket.destroy();
      return;
    }
    const answer = answers.get(path) ?? answerTo(path);
    answers.set(path, answer);
    const { status, headers, body } = await answer;
    response.writeHead(status, headers).end(body);
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  const { port } = server.address() as AddressInfo;
  process.env.E2E_ADDRESS = `http://127.0.0.1:${port}`; // the workers inherit it
  return () => {
    server.close();
    server.closeAllConnections();
  };
}
