import { beforeEach, expect, test, vi } from "vitest";
import { receiveSharedFiles, subscribeSharedFile, takeSharedFile } from "./shareTarget";
import { callZeltoPlugin } from "./zeltoPlugins";

vi.mock("./zeltoPlugins", () => ({
  hasZeltoPlugin: () => true,
  listenToZeltoPlugin: () => () => {},
  callZeltoPlugin: vi.fn(),
}));

const consume = vi.mocked(callZeltoPlugin);
const invoice = { mimeType: "application/pdf", data: btoa("%PDF-") };

beforeEach(() => {
  consume.mockReset().mockResolvedValue({});
});

test("a file that the host gives out while nobody may receive it waits for the next who may", async () => {
  let answer = (_file: unknown) => {};
  consume.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  const firstPerson = vi.fn();
  receiveSharedFiles(firstPerson)(); // signs out while the host is still answering
  answer(invoice);
  await settled();
  expect(firstPerson).not.toHaveBeenCalled();
  expect(takeSharedFile()).toBeNull();

  const nextPerson = vi.fn();
  const stop = receiveSharedFiles(nextPerson);
  expect(nextPerson).toHaveBeenCalledTimes(1);
  expect(takeSharedFile()?.name).toBe("factura.pdf");
  expect(takeSharedFile()).toBeNull();
  stop();
});

test("an open screen is told before the reception is opened; unreadable files change nothing", async () => {
  const calls: string[] = [];
  const unsubscribe = subscribeSharedFile(() => calls.push("screen"));
  consume.mockResolvedValueOnce({ mimeType: "image/jpeg", data: btoa("foto") });
  receiveSharedFiles(() => calls.push("open"))();
  receiveSharedFiles(() => calls.push("open"));
  await settled();
  expect(calls).toEqual(["screen", "open"]);
  expect(takeSharedFile()?.name).toBe("factura");

  consume.mockResolvedValueOnce({ mimeType: "image/jpeg", data: "¡no es base64!" });
  receiveSharedFiles(() => calls.push("open"))();
  await settled();
  expect(calls).toHaveLength(2);
  unsubscribe();
});

const settled = () => new Promise((resolve) => setTimeout(resolve, 0));
