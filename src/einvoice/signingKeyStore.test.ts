/*
 * Checks the path of a signing key from the service's answer to a usable key on the device. The
 * first tests feed broken answers to the parser and compare the message; the last one takes a
 * freshly generated key through parsing, saving, signing, expiry and removal. Both build their
 * answers with `answerWith`, which changes single fields of a valid one.
 */
import { expect, test } from "vitest";
import { testStoreId } from "../../testing/records";
import { openTestDatabase } from "../../testing/testDatabase";
import { parseSigningKeyResponse } from "./signingKeyAnswer";
import { SigningKeyStore } from "./signingKeyStore";

/**
 * There is no `trade_name` here, so a parsed issuer must come back with null in its place.
 */
const issuer = {
  ruc: "20601234567",
  legal_name: "PANADERIA SAN MARTIN SAC",
  address_line: "Jr. Unión 120",
  ubigeo: "150101",
  department: "LIMA",
  province: "LIMA",
  district: "LIMA",
  establishment_code: "0000",
  igv_rate: "18",
};
const answerWith = (fields: object = {}, issuerFields: object = {}) => ({
  signing_key: {
    private_key_pkcs8_base64: "AA==",
    certificate_der_base64: "AA==",
    certificate_sha256: "00",
    expires_at: "2027-01-01T00:00:00.000Z",
    issuer: { ...issuer, ...issuerFields },
    ...fields,
  },
});

// Each message shows which check comes first: with a RUC of ten digits and a key that isn't text,
// the RUC is the one reported.
test.each<[string, unknown, string]>([
  ["an answer that isn't one", "<html>", "La llave de firma llego sin ruc"],
  ["no district", answerWith({}, { district: " " }), "La llave de firma llego sin district"],
  [
    "a short RUC before a missing key",
    answerWith({ private_key_pkcs8_base64: 5 }, { ruc: "2060123456" }),
    "La llave de firma llego con un RUC invalido",
  ],
  [
    "no key",
    answerWith({ private_key_pkcs8_base64: "" }),
    "La llave de firma llego sin private_key_pkcs8_base64",
  ],
])("refuses %s", (_case, body, message) => {
  expect(() => parseSigningKeyResponse(body)).toThrow(message);
});

test("a key signs until it expires, and can't be read out", async () => {
  const { subtle } = crypto;
  const algorithm = {
    name: "RSASSA-PKCS1-v1_5",
    hash: "SHA-1",
    modulusLength: 2048,
    publicExponent: new Uint8Array([1, 0, 1]),
  };
  // Extractable, because the test has to export the private key to put it into the answer.
  const pair = await subtle.generateKey(algorithm, true, ["sign", "verify"]);
  const pkcs8 = Buffer.from(await subtle.exportKey("pkcs8", pair.privateKey)).toString("base64");
  // Breaks the base64 into lines of 64 characters, which the store must join again before it
  // decodes them.
  const parsed = parseSigningKeyResponse(
    answerWith({ private_key_pkcs8_base64: pkcs8.replace(/.{64}/g, "$&\n") }),
  );
  const keys = new SigningKeyStore(openTestDatabase());

  const { privateKey, ...saved } = await keys.saveSigningKey(testStoreId, parsed, "Caja 1");

  expect(saved).toMatchObject({ deviceLabel: "Caja 1", issuer: { ...issuer, trade_name: null } });
  expect(saved).not.toHaveProperty("privateKeyPkcs8Base64");
  // The store imports the key as not extractable, so the export that worked on the generated pair
  // must fail here.
  await expect(subtle.exportKey("pkcs8", privateKey)).rejects.toThrow();
  const text = new TextEncoder().encode("B4K7-000001");
  const signature = await subtle.sign(algorithm.name, privateKey, text);
  expect(await subtle.verify(algorithm.name, pair.publicKey, signature, text)).toBe(true);

  const validAt = async (time: string) =>
    (await keys.getValidSigningKey(testStoreId, new Date(time))) !== null;
  // The moment of expiry itself no longer counts: one millisecond before it the key is valid, at
  // it the key isn't.
  expect(await validAt("2026-12-31T23:59:59.999Z")).toBe(true);
  expect(await validAt("2027-01-01T00:00:00.000Z")).toBe(false);
  await keys.removeSigningKey(testStoreId);
  expect(await validAt("2026-07-01T00:00:00.000Z")).toBe(false);
});
