import { readFileSync } from "node:fs";
import jpeg from "jpeg-js";
import { expect, test } from "vitest";
import { startModelBackend } from "../../../testing/backend/startModelBackend";
import { deviceHeaders } from "../../../testing/backend/testBackend";

const { model, backend } = await startModelBackend();

const photo = readFileSync("testing/receipts/red.jpg");

/** An upright sheet with a black bar, as often as wanted. */
function pdf(pageCount: number): Buffer {
  const numbers = Array.from({ length: pageCount }, (_, index) => index + 3);
  const bar = "0 0 200 40 re f";
  const objects = [
    "1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj",
    `2 0 obj<</Type/Pages/Count ${pageCount}/Kids[${numbers.map((id) => `${id} 0 R`).join(" ")}]>>endobj`,
    ...numbers.map(
      (id) => `${id} 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 400]/Contents 9 0 R>>endobj`,
    ),
    `9 0 obj<</Length ${bar.length}>>stream\n${bar}\nendstream endobj`,
  ];
  return Buffer.from(`%PDF-1.4\n${objects.join("\n")}\ntrailer<</Root 1 0 R/Size 10>>\n%%EOF`);
}

async function openTill() {
  const [store = ""] = await backend.addBusiness();
  const till = await backend.addDevice(store);
  return { ...deviceHeaders(till), "x-tenant-id": store };
}

async function read(file: Buffer, headers?: Record<string, string>) {
  const answer = await fetch(`${backend.url}/api/ai/invoice-scan`, {
    method: "POST",
    headers: headers ?? (await openTill()),
    body: JSON.stringify({ mimeType: "image/jpeg", data: file.toString("base64") }),
  });
  return { status: answer.status, ...(await answer.json()) };
}

function sentPicture() {
  const [part] = Object(model.requests.at(-1)?.body.messages.at(-1)?.content);
  const [, data = ""] = /^data:image\/jpeg;base64,(.+)$/.exec(part.image_url.url) ?? [];
  return Buffer.from(data, "base64");
}

test("a photo is read, and what the model says gets its form", async () => {
  model.answerNext('{"supplierName":"Molino","total":"S/ 1,000.00","lines":[{"quantity":"3,90"}]}');
  expect(await read(photo)).toMatchObject({
    ...{ status: 200, ok: true },
    scan: {
      ...{ supplierName: "Molino", supplierRuc: "", documentType: "OTRO", total: "1000.00" },
      lines: [{ quantity: "3.90", confidence: "LOW" }],
    },
  });
  expect(sentPicture()).toEqual(photo);
});

test("a credit note is told from an invoice", async () => {
  model.answerNext('{"documentType":"Nota de crédito electrónica","total":"10"}');
  expect(await read(photo)).toMatchObject({ ok: true, scan: { documentType: "NOTA_CREDITO" } });
  expect(JSON.stringify(model.requests.at(-1)?.body)).toContain("|NOTA_CREDITO|");
});

test("a PDF of one page goes as a picture, whatever it is called", async () => {
  model.answerNext('{"total":"10"}');
  expect(await read(pdf(1))).toMatchObject({ ok: true, scan: { total: "10" } });
  const { width, height, data } = jpeg.decode(sentPicture());
  expect([width, height]).toEqual([800, 1600]);
  const brightnessAt = (row: number) => data[(row * width + 400) * 4];
  expect([brightnessAt(100), brightnessAt(1550)]).toEqual([255, 0]);
});

test.for<[string, () => Buffer, number, string]>([
  ["a text", () => Buffer.from("Factura"), 400, "BAD_FILE"],
  ["a text that says it is a PDF", () => Buffer.from("%PDF-1.4 nada"), 400, "BAD_FILE"],
  ["two pages", () => pdf(2), 400, "PDF_PAGES"],
  ["too much", () => Buffer.concat([photo, Buffer.alloc(4 * 1024 * 1024)]), 413, "TOO_LARGE"],
])("%s is no invoice", async ([, file, status, code]) => {
  const asked = model.requests.length;
  expect(await read(file())).toMatchObject({ ok: false, status, code });
  expect(model.requests).toHaveLength(asked);
});

test.for([
  ["Aquí no hay nada.", 502, "AI_UNAVAILABLE"],
  ['{"supplierName":"","lines":[]}', 422, "UNREADABLE"],
] as const)("the answer %s", async ([says, status, code]) => {
  model.answerNext(says);
  expect(await read(photo)).toMatchObject({ ok: false, status, code });
});

test("a phone reads ten pages a minute", async () => {
  model.answerNext('{"total":"10"}');
  const till = await openTill();
  const answers = await Promise.all(Array.from({ length: 11 }, () => read(photo, till)));
  expect(answers.filter(({ code }) => code === "RATE_LIMIT")).toHaveLength(1);
});
