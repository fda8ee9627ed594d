import { once } from "node:events";
import { type AddressInfo, createServer } from "node:net";

/** A ticket printer in the network. */
export async function startTestPrinter() {
  const server = createServer({ allowHalfOpen: true }).listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  return {
    address: `127.0.0.1:${port}`,
    /** The bytes of the next ticket. */
    async nextTicket(): Promise<number[]> {
      const [socket] = await once(server, "connection");
      const bytes = Buffer.concat(await socket.toArray());
      socket.end();
      return [...bytes];
    },
    stop: () => server.close(),
  };
}
