import { once } from "node:events";
import { type AddressInfo, createServer } from "node:net";
import { expect, test } from "vitest";
import { startTestPrinter } from "../../testing/till/testPrinter";
import { privateAddress, sendToNetwork } from "./networkPrinters";
import { printerSilent } from "./printer";
import { sendToPrinter } from "./printers";

// The private range runs from 172.16 to 172.31, so 172.32 is already outside.
test.each([
  ["tcp:192.168.1.50:9100", true],
  ["tcp:10.0.0.7:9100", true],
  ["tcp:172.31.0.7:9100", true],
  ["tcp:172.32.0.7:9100", false],
  ["tcp:8.8.8.8:9100", false],
  ["tcp:127.0.0.1:6379", false],
  ["tcp:192.168.1.500:9100", false],
  ["tcp:010.0.0.1:9100", false],
  ["tcp:10.1:9100", false],
  ["tcp:192.168.1.50:99999", false],
  ["tcp:192.168.1.50", false],
  ["tcp:192.168.1.50:9100\n", false],
  ["tcp:localhost:9100", false],
  [null, false],
])("%s is the address of a printer: %s", (id, expected) => {
  expect(privateAddress(id)).toBe(expected ? id : undefined);
});

test("a printer in the network gets exactly the bytes of the ticket", async () => {
  const bytes = Array.from({ length: 100_000 }, (_, index) => index % 256);
  const printer = await startTestPrinter();
  const printed = printer.nextTicket();
  const id = `tcp:${printer.address}`;
  // Nobody has listed this address and it isn't private, so no way to a printer is left.
  await expect(sendToPrinter(id, bytes, [])).rejects.toThrow("ya no está en esta computadora");
  const byName = id.replace("127.0.0.1", "localhost");
  await sendToPrinter(byName, bytes, [{ id: byName, name: "Ticketera", connection: "system" }]);
  expect(await printed).toEqual(bytes);
  printer.stop();
});

test.each(["192.127.0.1:5699", "tcp:010.0.0.1:9100", "tcp:192.168.1:9100", "tcp:caja"])(
  "%s in the settings is no printer, and nothing goes out",
  async (id) => {
    const printers = [{ id, name: "Ticketera", connection: "system" }] as const;
    await expect(sendToPrinter(id, [1], printers)).rejects.toThrow("no es la dirección");
  },
);

test("a printer that is off, and one that takes nothing more, fail", async () => {
  const stuck = createServer({ pauseOnConnect: true }).listen(0, "127.0.0.1");
  await once(stuck, "listening");
  const { port } = stuck.address() as AddressInfo;
  // The server accepts the connection but reads nothing. This is more than the system's buffers
  // hold, so the last byte never leaves and the 300 ms run out.
  const muchPaper = new Uint8Array(20_000_000);
  await expect(sendToNetwork(`tcp:127.0.0.1:${port}`, muchPaper, 300)).rejects.toThrow(
    printerSilent,
  );
  // From here on the port refuses connections, which is the printer that is off.
  stuck.close();
  await expect(sendToNetwork(`tcp:127.0.0.1:${port}`, muchPaper)).rejects.toThrow(printerSilent);
});
