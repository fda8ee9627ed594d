// Opens a .pfx or .p12 file: a process of its own, because such a file says itself how long that takes. Gets the file
// and its password as JSON, and answers the company's certificate with its private key, or what is wrong.
import { readFileSync } from "node:fs";
import forge from "node-forge";

const { file, password } = JSON.parse(readFileSync(0, "utf8"));
process.stdout.write(JSON.stringify(open()));

function open() {
  let content;
  try {
    content = forge.asn1.fromDer(forge.util.decode64(file));
  } catch {
    return { problem: "FILE" };
  }
  let store;
  try {
    store = forge.pkcs12.pkcs12FromAsn1(content, password);
  } catch {
    return { problem: "PASSWORD" };
  }
  const { certBag, keyBag, pkcs8ShroudedKeyBag } = forge.pki.oids;
  const bagsOf = (bagType) => store.getBags({ bagType })[bagType] ?? [];
  const key = [...bagsOf(pkcs8ShroudedKeyBag), ...bagsOf(keyBag)].find((bag) => bag.key?.n)?.key;
  if (!key) return { problem: "KEY" };
  // The file also holds the certificates of whoever issued it, in any order.
  const own = bagsOf(certBag).find(({ cert }) => cert?.publicKey?.n?.equals(key.n))?.cert;
  if (!own) return { problem: "CERTIFICATE" };

  const base64 = (asn1) => forge.util.encode64(forge.asn1.toDer(asn1).getBytes());
  return {
    certificate: base64(forge.pki.certificateToAsn1(own)),
    privateKey: base64(forge.pki.wrapRsaPrivateKey(forge.pki.privateKeyToAsn1(key))),
    expiresAt: own.validity.notAfter.toISOString(),
    holder: own.subject.attributes.map(({ value }) => String(value)).join(" "),
  };
}
