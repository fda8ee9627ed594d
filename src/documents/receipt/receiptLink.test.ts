/*
 * Covers the path of a receipt link: a random token, its storage on the sale, the address built
 * from it and the chat message that carries the address. The storage test runs against a test till
 * with its own records, the others on plain values.
 */
import { expect, test } from "vitest";
import { testSale, testStoreId } from "../../../testing/records";
import { openTestTill } from "../../../testing/testTill";
import {
  isValidReceiptToken,
  newReceiptToken,
  receiptChatLink,
  receiptLinkUrl,
} from "./receiptLink";

test("tokens are random, and safe in an address", () => {
  const tokens = Array.from({ length: 200 }, newReceiptToken);
  expect(tokens.every(isValidReceiptToken)).toBe(true);
  expect(new Set(tokens).size).toBe(200);
  // In turn: missing, empty, one character short, one too long, and the right length with a sign
  // outside the allowed set.
  const wrong = [undefined, "", "a".repeat(21), "a".repeat(23), `${"a".repeat(21)}+`];
  expect(wrong.some(isValidReceiptToken)).toBe(false);
});

test("a sale gets its token once, and only for its own store", async () => {
  const { db, sales } = openTestTill();
  await db.sales.bulkAdd([
    testSale({ id: "shared" }),
    testSale({ id: "damaged", receiptToken: "a".repeat(21) }),
  ]);
  const token = await sales.ensureReceiptToken("shared", testStoreId);
  expect(await sales.ensureReceiptToken("shared", testStoreId)).toBe(token);
  // Comparing the whole record shows that nothing but the token was added.
  expect(await db.sales.get("shared")).toEqual(testSale({ id: "shared", receiptToken: token }));

  // A stored token of 21 characters doesn't count as one and is replaced.
  expect(isValidReceiptToken(await sales.ensureReceiptToken("damaged", testStoreId))).toBe(true);
  // A foreign store, an empty store id and an unknown sale are all refused with the same words.
  for (const [saleId, storeId] of [
    ["shared", "other"],
    ["shared", ""],
    ["gone", testStoreId],
  ] as const) {
    await expect(sales.ensureReceiptToken(saleId, storeId)).rejects.toThrow(
      "La venta no pertenece a esta empresa",
    );
  }
});

/**
 * The space before the name checks the trimming, and the surname that only the first name is used.
 */
const message = {
  phone: "987 654 321",
  customerName: " María Flores",
  businessName: "Panadería San Martín",
  documentLabel: "Boleta B001-000123",
  totalAmount: 12.5,
  url: receiptLinkUrl("uno-dos_tres", "recibos.example"),
};

test("the message that the customer gets", () => {
  const link = new URL(receiptChatLink(message) ?? "");
  expect(link.pathname).toBe("/51987654321");
  expect(link.searchParams.get("text")).toBe(
    "Hola María, gracias por tu compra en Panadería San Martín. Tu Boleta B001-000123 por S/ 12.50: https://recibos.example/b/uno-dos_tres",
  );
});

// The last column is a part of the expected text, or null where no link may come out.
test.each<[string, Partial<typeof message>, string | null]>([
  ["the number with its country", { phone: "+51 987654321" }, "Hola María, gracias"],
  ["a number that is no mobile", { phone: "51 9876543" }, null],
  ["nobody in particular", { customerName: "CLIENTES VARIOS" }, "Hola, gracias"],
  ["no name", { customerName: " " }, "Hola, gracias"],
  ["a shop without a name", { businessName: " " }, "en nuestra tienda. Tu"],
  ["signs that mean something in an address", { businessName: "Té & Café #1" }, "Té & Café #1."],
])("the message for %s", (_case, fields, text) => {
  // Each row replaces one field of the shared message. Unencoded, the & and # of "Té & Café #1"
  // would cut the text short.
  const link = receiptChatLink({ ...message, ...fields });
  if (text === null) expect(link).toBeNull();
  else expect(new URL(link ?? "").searchParams.get("text")).toContain(text);
});
