import jpeg from "jpeg-js";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startScriptedModel } from "../../../testing/backend/scriptedModel";
import {
  deviceHeaders,
  startTestBackend,
  type TestBackend,
  type TestDevice,
} from "../../../testing/backend/testBackend";
import {
  drawInvoice,
  northernInvoice,
  photoOf,
  readingOf,
} from "../../../testing/invoices/paperInvoice";
import { drawPdfPage } from "./pdfPage";

let model: Awaited<ReturnType<typeof startScriptedModel>>;
let backend: TestBackend;
let photo: Buffer;

beforeAll(async () => {
  model = await startScriptedModel();
  backend = await startTestBackend({ model: model.address });
  photo = await photoOf(northernInvoice);
}, 30_000);

afterAll(async () => {
  await backend.stop();
  await model.stop();
});

async function openTill(at = backend) {
  const [store = ""] = await at.addBusiness();
  return { at, store, till: await at.addDevice(store) };
}

interface Till {
  readonly at: TestBackend;
  readonly store: string;
  readonly till: TestDevice;
}

async function read({ at, store, till }: Till, file: Uint8Array) {
  const response = await fetch(`${at.url}/api/ai/invoice-scan`, {
    method: "POST",
    headers: { ...deviceHeaders(till), "x-tenant-id": store },
    body: JSON.stringify({ mimeType: "image/jpeg", data: Buffer.from(file).toString("base64") }),
  });
  return { status: response.status, answer: await response.json() };
}

/** What the model saw last. */
function shownPicture() {
  const content = model.requests.at(-1)?.body.messages.at(-1)?.content;
  const [part] = content as { type: string; image_url: { url: string } }[];
  const [prefix, data = ""] = part?.image_url.url.split(",") ?? [];
  expect([part?.type, prefix]).toEqual(["image_url", "data:image/jpeg;base64"]);
  return Buffer.from(data, "base64");
}

const reading = readingOf(northernInvoice);

test("a photo is read as it is, and a PDF as the picture of its page", async () => {
  model.answerNext(`Aquí está:\n\`\`\`json\n${JSON.stringify(reading)}\n\`\`\``);
  const till = await openTill();
  expect(await read(till, photo)).toEqual({ status: 200, answer: { ok: true, scan: reading } });
  expect(shownPicture()).toEqual(photo);

  expect((await read(till, drawInvoice(northernInvoice))).status).toBe(200);
  const { width, height, data } = jpeg.decode(shownPicture());
  expect([width, height]).toEqual([1131, 1600]);
  const darkPixels = data.filter((value, place) => place % 4 === 0 && value < 90).length;
  expect(darkPixels).toBeGreaterThan(5000);
});

const pdfStart = Buffer.from("%PDF-1.4\n");

test.for<[string, () => Uint8Array, number, string]>([
  ["a text that is called a photo", () => Buffer.from("hola"), 400, "BAD_FILE"],
  ["a PDF with nothing in it", () => pdfStart, 400, "BAD_FILE"],
  ["a PDF of two pages", () => drawInvoice(northernInvoice, northernInvoice), 400, "PDF_PAGES"],
  ["a photo of 4 MB and a byte", () => Buffer.alloc(4_194_305, photo), 413, "TOO_LARGE"],
  ["a photo of 6 MB", () => Buffer.alloc(6_000_000, photo), 413, "TOO_LARGE"],
])("%s isn't passed on", async ([, file, status, code]) => {
  const asked = model.requests.length;
  expect(await read(await openTill(), file())).toMatchObject({ status, answer: { code } });
  expect(model.requests).toHaveLength(asked);
});

test.for<[string, string, number, string]>([
  ["nothing of an invoice", JSON.stringify({ lines: [] }), 422, "UNREADABLE"],
  ["no JSON", "Es una factura de arroz.", 502, "AI_UNAVAILABLE"],
  ["no object", "null", 502, "AI_UNAVAILABLE"],
])("a model that answers %s", async ([, says, status, code]) => {
  model.answerNext(says);
  const { answer, ...rest } = await read(await openTill(), photo);
  expect({ ...rest, answer }).toMatchObject({ status, answer: { ok: false, code } });
});

test("a till gets ten readings a minute", async () => {
  model.answerNext(JSON.stringify(reading));
  const till = await openTill();
  const answers = await Promise.all(Array.from({ length: 11 }, () => read(till, photo)));
  expect(answers.map(({ status }) => status).sort()).toEqual([...Array(10).fill(200), 429]);
});

test("without a service a till learns so, however large its photo is", async () => {
  const alone = await startTestBackend();
  const answer = await read(await openTill(alone), Buffer.alloc(4_000_000, photo));
  expect(answer).toMatchObject({ status: 503, answer: { code: "AI_NOT_CONFIGURED" } });
  await alone.stop();
});

test("a PDF that takes too long is given up, and the next one is drawn", async () => {
  expect(await drawPdfPage(drawInvoice(northernInvoice), 1)).toEqual({ problem: "BAD_FILE" });
  expect(await drawPdfPage(drawInvoice(northernInvoice))).toHaveProperty("picture");
});
