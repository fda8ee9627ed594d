/*
 * Signs sales on a test database with a freshly made RSA key and checks the outbox entry, the sale
 * and the signature itself. Each till starts with a stored key, a stored sale and its document
 * waiting to be signed. Whether signing works or not, the entry must end as PENDING, since
 * otherwise it would stay claimed and not be sent. The signature is verified by another library
 * than the code under test, with the public half of the key.
 */
import { DOMParser } from "@xmldom/xmldom";
import { afterEach, expect, test, vi } from "vitest";
import { SignedXml } from "xml-crypto";
import type { DeviceSigningKey } from "#core/db/records/deviceSigningKey";
import type { SigningKeyIssuer } from "#core/db/records/electronicDocument";
import type { Sale } from "#core/db/records/sale";
import { testSale, testSaleItem, testStoreId } from "../../testing/records";
import { openTestDatabase } from "../../testing/testDatabase";
import { DeviceSigner } from "./deviceSigner";
import { enqueueSaleDocument } from "./sending/sunatOutbox";
import { SigningKeyStore } from "./signingKeyStore";

/**
 * The ampersand and the accent are there to go through the XML as well: wrong escaping or encoding
 * would break the signature check.
 */
const issuer: SigningKeyIssuer = {
  ruc: "20601234567",
  legal_name: "PANADERIA SAN MARTIN & HIJOS SAC",
  trade_name: null,
  address_line: "Jr. Unión 120",
  ubigeo: "150101",
  department: "LIMA",
  province: "LIMA",
  district: "LIMA",
  establishment_code: "0000",
  igv_rate: "18.00",
};
const { subtle } = crypto;
/**
 * Made once for the whole file, as a 2048-bit RSA key takes time to generate. The signer uses RSA
 * with SHA-1, and Web Crypto ties the hash to the key.
 */
const keys = await subtle.generateKey(
  {
    name: "RSASSA-PKCS1-v1_5",
    hash: "SHA-1",
    modulusLength: 2048,
    publicExponent: new Uint8Array([1, 0, 1]),
  },
  true,
  ["sign", "verify"],
);

/** A till with a key, and a live sale whose document waits for it. */
async function tillWith(sale: Partial<Sale> = {}) {
  const db = openTestDatabase();
  // The far expiry keeps the key valid on whatever day the tests run.
  await db.deviceSigningKeys.add({
    tenantId: testStoreId,
    privateKey: keys.privateKey,
    certificateDerBase64: "Q0VSVA==",
    issuer,
    expiresAt: "2999-01-01T00:00:00.000Z",
  } as DeviceSigningKey);
  const live = testSale({
    series: "B4K7",
    isSimulation: false,
    sunatStatus: "PENDIENTE_ENVIO",
    ...sale,
  });
  // Both records must be there before signing: the signer first looks for the outbox entry and
  // then reads the sale by its id.
  await db.sales.add(live);
  await enqueueSaleDocument(db, live);
  const signer = new DeviceSigner(db, new SigningKeyStore(db));
  return { db, sign: () => signer.signSaleOnDevice(live.id) };
}

// Puts console.error back, which one of the tests spies on.
afterEach(() => vi.restoreAllMocks());

test("what a till signed holds before anybody, and its receipt shows the code", async () => {
  const customer = {
    customerDocumentNumber: "45678912",
    customerBusinessName: "Ñandú & <Cía>",
    customerDocumentType: "1" as const,
  };
  const { db, sign } = await tillWith(customer);

  const signature = await sign();

  const entry = await db.sunatOutbox.get("sale-sale-1");
  expect(entry).toMatchObject({ status: "PENDING" });
  const xml = entry?.signedXml ?? "";
  expect(await isSigned(xml)).toBe(true);
  // One changed letter in a product name must break the digest, which shows that the signature
  // covers the lines.
  expect(await isSigned(xml.replace("Empanada", "Empanado"))).toBe(false);
  expect(xml).toContain("<![CDATA[Ñandú & <Cía>]]>");
  expect(JSON.parse(entry?.signedPayload ?? "")).toMatchObject({ pos_total: "9.00" });
  // The code closes with the digest of the signed XML, and the customer's eight-digit number
  // stands behind scheme 1. The 1.37 is the tax within 9.00 at 18%.
  expect(signature?.qrText).toBe(
    `20601234567|03|B4K7|1|1.37|9.00|2026-07-01|1|45678912|${signature?.digestValue}|`,
  );
  // The sale gets the same two values in the same transaction as the outbox entry, so a receipt
  // printed later shows them too.
  expect(await db.sales.get("sale-1")).toMatchObject({
    sunatHash: signature?.digestValue,
    sunatQrData: signature?.qrText,
  });
});

test("a key outlives the tax rate of its day", async () => {
  // The key's issuer says 18.00; the signer replaces that by the rate of the sale, so 10.5 must
  // show in the XML.
  const { db, sign } = await tillWith({ igvRate: "10.5" });
  expect(await sign()).not.toBeNull();
  const { signedXml } = (await db.sunatOutbox.get("sale-sale-1")) ?? {};
  expect(signedXml).toContain("<cbc:Percent>10.5");
});

async function isSigned(xml: string): Promise<boolean> {
  const spki = Buffer.from(await subtle.exportKey("spki", keys.publicKey)).toString("base64");
  // The exported key is raw DER; the base64 text between these two marks turns it into the PEM
  // form that the checker reads.
  const publicCert = `-----BEGIN PUBLIC KEY-----\n${spki}\n-----END PUBLIC KEY-----`;
  const check = new SignedXml({ publicCert });
  const document = new DOMParser().parseFromString(xml, "text/xml");
  check.loadSignature(document.getElementsByTagName("ds:Signature")[0] as unknown as Node);
  // A check that throws counts like one that answers false, so callers get a plain yes or no.
  try {
    return check.checkSignature(xml);
  } catch {
    return false;
  }
}

// The lines of the second sale make 9.00, not 9.50. In the third the name holds the mark that ends
// a CDATA section.
test.each<[string, Partial<Sale>]>([
  ["a discount", { items: [testSaleItem({ subtotal: 8, discount: 1 })], totalAmount: 8 }],
  ["a total that isn't that of its lines", { totalAmount: 9.5 }],
  [
    "a name that can't be written",
    { customerBusinessName: "A]]>B", customerDocumentNumber: "45678912" },
  ],
])("%s is left to the service, without a word", async (_case, sale) => {
  // Such a sale is expected to raise DeviceSigningUnsupported, the one error that the signer
  // doesn't log; anything else would show up here as a complaint.
  const complaints = vi.spyOn(console, "error");
  const { db, sign } = await tillWith(sale);
  expect(await sign()).toBeNull();
  const entry = await db.sunatOutbox.get("sale-sale-1");
  expect(entry).toMatchObject({ status: "PENDING" });
  expect(entry).not.toHaveProperty("signedXml");
  expect(complaints).not.toHaveBeenCalled();
});

// The two tills stop at different checks: the late one at the status, which is no longer SIGNING,
// the expired one at the missing key. The second is still SIGNING when it gives up, and becomes
// PENDING as the claim is released.
test("without a valid key, or once sending has taken the document, nothing is signed", async () => {
  const late = await tillWith();
  await late.db.sunatOutbox.update("sale-sale-1", { status: "PENDING" });
  const expired = await tillWith();
  await expired.db.deviceSigningKeys.update(testStoreId, { expiresAt: "2020-01-01T00:00:00.000Z" });
  for (const { db, sign } of [late, expired]) {
    expect(await sign()).toBeNull();
    expect(await db.sunatOutbox.get("sale-sale-1")).toMatchObject({ status: "PENDING" });
    expect(await db.sales.get("sale-1")).not.toHaveProperty("sunatHash");
  }
});
