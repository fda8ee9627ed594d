import { generateKeyPairSync } from "node:crypto";
import forge from "node-forge";

interface Holder {
  readonly ruc: string;
  readonly password: string;
  readonly validUntil?: Date;
}

/** A .p12 file like those that companies buy, signed by itself: good for the test service and nowhere else. */
export function createTestCertificate({ ruc, password, validUntil }: Holder): Buffer {
  const { privateKey, publicKey } = generateKeyPairSync("rsa", {
    modulusLength: 2048,
    privateKeyEncoding: { type: "pkcs8", format: "pem" },
    publicKeyEncoding: { type: "spki", format: "pem" },
  });
  const key = forge.pki.privateKeyFromPem(privateKey);
  const certificate = forge.pki.createCertificate();
  certificate.publicKey = forge.pki.publicKeyFromPem(publicKey);
  certificate.serialNumber = "01";
  const now = new Date();
  certificate.validity.notBefore = new Date(now.getTime() - 86_400_000 * 400);
  certificate.validity.notAfter =
    validUntil ?? new Date(now.getFullYear() + 2, now.getMonth(), now.getDate());
  const subject = [
    { name: "commonName", value: `EMPRESA DE PRUEBA ${ruc}` },
    { name: "countryName", value: "PE" },
    { name: "organizationalUnitName", value: ruc },
  ];
  certificate.setSubject(subject);
  certificate.setIssuer(subject);
  certificate.sign(key, forge.md.sha256.create());
  const file = forge.pkcs12.toPkcs12Asn1(key, [certificate], password, { algorithm: "aes256" });
  return Buffer.from(forge.asn1.toDer(file).getBytes(), "binary");
}
