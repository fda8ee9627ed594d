import { connect } from "node:net";
import { printerSilent } from "./printer";

/**
 * The id as it is when it names a printer in the shop's own network: "tcp:", an address and a port. The application may
 * speak neither to the rest of the world nor to the programs of this computer.
 */
export function privateAddress(id: unknown): string | undefined {
  const address = String(id);
  const found = /^tcp:(\d{1,3})\.(\d{1,3})\.(\d{1,3})\.(\d{1,3}):(\d{1,5})$/.exec(address);
  if (!found) return undefined;
  const [a = 0, b = 0, c = 0, d = 0, port = 0] = found.slice(1).map(Number);
  const isPrivate = a === 10 || (a === 192 && b === 168) || (a === 172 && b >= 16 && b <= 31);
  const isAddress = [b, c, d].every((part) => part <= 255) && port > 0 && port <= 65_535;
  return isPrivate && isAddress ? address : undefined;
}

/** Printers send nothing back: one that took the connection and all bytes has them. */
export function sendToNetwork(address: string, data: Uint8Array, patienceMs = 5000): Promise<void> {
  const [host = "", port] = address.slice("tcp:".length).split(":");
  return new Promise((resolve, reject) => {
    const socket = connect({ host, port: Number(port) });
    const fail = () => {
      socket.destroy();
      reject(new Error(printerSilent));
    };
    socket.setTimeout(patienceMs, fail);
    socket.once("error", fail);
    socket.once("connect", () => socket.end(data));
    socket.once("finish", () => resolve());
    socket.resume();
  });
}
