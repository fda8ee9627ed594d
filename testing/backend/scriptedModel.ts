import { createServer } from "node:http";
import type { AddressInfo } from "node:net";

interface ModelRequest {
  readonly authorization: string | undefined;
  readonly body: {
    readonly model: string;
    readonly messages: readonly { readonly content: string }[];
  };
}

/** Speaks like a service with a language model, and says what a test tells it to. */
export async function startScriptedModel() {
  const requests: ModelRequest[] = [];
  /** The model's words. Nothing: it thinks for ever. */
  let next: { readonly says: string | undefined; readonly status?: number } | { page: string } = {
    says: "",
  };
  let hangUps = 0;

  const server = createServer(async (request, response) => {
    const pieces: Buffer[] = [];
    for await (const piece of request) pieces.push(piece);
    const body = JSON.parse(Buffer.concat(pieces).toString("utf8") || "{}");
    requests.push({ authorization: request.headers.authorization, body });
    response.on("close", () => {
      if (!response.writableEnded) hangUps++;
    });
    if ("page" in next) {
      response.writeHead(200, { "Content-Type": "text/html" }).end(next.page);
      return;
    }
    if (next.says === undefined) return;
    const { status = 200, says } = next;
    if (request.url !== "/v1/chat/completions") response.writeHead(404).end();
    else {
      response.writeHead(status, { "Content-Type": "application/json", Location: "/v1/elsewhere" });
      response.end(
        JSON.stringify({ choices: [{ message: { role: "assistant", content: says } }] }),
      );
    }
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  const { port } = server.address() as AddressInfo;

  return {
    address: {
      url: `http://127.0.0.1:${port}/v1`,
      name: "modelo-de-prueba",
      key: "clave-secreta",
      callsADay: 5000,
    },
    requests,
    /** How many callers gave up waiting. */
    hangUps: () => hangUps,
    answerNext(says: string | undefined, status?: number): void {
      next = { says, ...(status !== undefined && { status }) };
    },
    /** What a gateway in front of the service says in its place. */
    answerWithPage(page: string): void {
      next = { page };
    },
    async stop(): Promise<void> {
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
    },
  };
}
