import { connect, isIPv4 } from "node:net";
import { printerSilent } from "./printer";

interface Place {
  readonly host: string;
  readonly port: number;
}

/**
 * The id as it is when it names a printer in the shop's own network: "tcp:", an address and a port. The application may
 * speak neither to the rest of the world nor to the programs of this computer.
 */
export function privateAddress(id: unknown): string | undefined {
  const { host = "" } = placeOf(String(id)) ?? {};
  const isPrivate = /^(10|192\.168|172\.(1[6-9]|2\d|3[01]))\./.test(host);
  return isPrivate && isIPv4(host) ? String(id) : undefined;
}

/** The system reads other numbers with dots in its own way: 010.0.0.1 as 8.0.0.1. */
function placeOf(address: string): Place | undefined {
  const [, host = "", digits] = /^tcp:([\w.-]+):(\d{1,5})$/.exec(address) ?? [];
  const port = Number(digits);
  const isHost = isIPv4(host) || /[^\d.]/.test(host);
  return isHost && port > 0 && port <= 65_535 ? { host, port } : undefined;
}

/**
 * Printers send nothing back: one that took the connection and all bytes has them. The address may be one that somebody
 * wrote into the till's settings, also with a name in place of numbers.
 */
export async function sendToNetwork(
  address: string,
  data: Uint8Array,
  patienceMs = 5000,
): Promise<void> {
  const place = placeOf(address);
  if (!place) {
    throw new Error(
      `«${address}» no es la dirección de una impresora. En los ajustes de esta caja se escribe así: tcp:192.168.1.50:9100`,
    );
  }
  return new Promise((resolve, reject) => {
    const socket = connect(place);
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
