import { createHash } from "node:crypto";
import forge from "node-forge";
import { BillingError } from "./billingError";

/** What a company signs with. */
export interface Certificate {
  /** DER in base64. */
  readonly certificate: string;
  readonly sha256: string;
  readonly expiresAt: Date;
  /** PKCS#8 in base64. */
  readonly privateKey: string;
  /** Whom it was issued to, in one text. */
  readonly holder: string;
}

/** Opens a .pfx or .p12 file, of old and new programs alike. */
export function openCertificate(base64: string, password: string, now: Date): Certificate {
  const { bags, privateKey } = openFile(base64, password);
  // The file also holds the certificates of whoever issued it, in any order.
  const own = bags.find(({ publicKey }) => isKeyOf(publicKey, privateKey));
  if (!own) throw refused("El archivo no trae el certificado de su clave privada.");
  const { notAfter } = own.validity;
  if (notAfter <= now) throw refused("El certificado ya venció. Suba uno vigente.");

  const der = forge.asn1.toDer(forge.pki.certificateToAsn1(own)).getBytes();
  const key = forge.pki.wrapRsaPrivateKey(forge.pki.privateKeyToAsn1(privateKey));
  return {
    certificate: forge.util.encode64(der),
    sha256: createHash("sha256").update(Buffer.from(der, "binary")).digest("hex"),
    expiresAt: notAfter,
    privateKey: forge.util.encode64(forge.asn1.toDer(key).getBytes()),
    holder: own.subject.attributes.map(({ value }) => String(value)).join(" "),
  };
}

function openFile(base64: string, password: string) {
  const store = readStore(base64, password);
  const { certBag = "", keyBag = "", pkcs8ShroudedKeyBag = "" } = forge.pki.oids;
  const bagsOf = (bagType: string) => store.getBags({ bagType })[bagType] ?? [];
  const privateKey = [...bagsOf(pkcs8ShroudedKeyBag), ...bagsOf(keyBag)].find(
    ({ key }) => key,
  )?.key;
  if (!privateKey || !("n" in privateKey)) {
    throw refused("El certificado debe traer su clave privada, de tipo RSA.");
  }
  return {
    privateKey: privateKey as forge.pki.rsa.PrivateKey,
    bags: bagsOf(certBag).flatMap(({ cert }) => cert ?? []),
  };
}

function readStore(base64: string, password: string): forge.pkcs12.Pkcs12Pfx {
  let asn1: forge.asn1.Asn1;
  try {
    asn1 = forge.asn1.fromDer(forge.util.decode64(base64));
  } catch {
    throw refused("El archivo no es un certificado .pfx o .p12.");
  }
  try {
    return forge.pkcs12.pkcs12FromAsn1(asn1, password);
  } catch {
    throw new BillingError(422, "No se pudo abrir el certificado", {
      certificate_password: "la contraseña no es la del archivo.",
    });
  }
}

const isKeyOf = (publicKey: forge.pki.PublicKey, { n }: forge.pki.rsa.PrivateKey): boolean =>
  "n" in publicKey && (publicKey as forge.pki.rsa.PublicKey).n.equals(n);

const refused = (message: string) => new BillingError(422, message);
