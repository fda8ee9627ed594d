/*
 * Signs a UBL tree with RSA-SHA1 as an enveloped XML signature and returns the text to send, its
 * digest and the QR text. The digest of the unsigned tree goes into `ds:SignedInfo`, the signature
 * is made over that element, and both are then put into the tree's empty slot. The tree is changed
 * in place, so the order of these steps matters.
 */
import { formatCents } from "#core/db/money/cents";
import type { SigningKeyIssuer } from "#core/db/records/electronicDocument";
import { branch, leaf, type XmlElement, xmlElement } from "../xmlRules";
import type { UblDocument, UblPayload } from "./ublDocumentRules";
import { DeviceSigningUnsupported } from "./ublNumberRules";
import { canonicalXml, serializeXml } from "./xmlTextRules";

export interface SignedDocument {
  readonly xml: string;
  readonly digestValue: string;
  /** What the QR code on the receipt says. */
  readonly qrText: string;
}

/**
 * Hides the key and the crypto from the code that builds the signature, which only hands over
 * bytes and gets base64 back.
 */
export interface RsaSha1Signer {
  readonly sha1Base64: (bytes: Uint8Array<ArrayBuffer>) => Promise<string>;
  readonly signRsaSha1Base64: (bytes: Uint8Array<ArrayBuffer>) => Promise<string>;
}

/** Tills and the service sign alike: Node has the same web crypto as browsers. */
export const createRsaSha1Signer = (
  webCrypto: SubtleCrypto,
  privateKey: CryptoKey,
): RsaSha1Signer => ({
  sha1Base64: async (bytes) => bytesToBase64(await webCrypto.digest("SHA-1", bytes)),
  signRsaSha1Base64: async (bytes) =>
    bytesToBase64(await webCrypto.sign("RSASSA-PKCS1-v1_5", privateKey, bytes)),
});

/** Puts the signature into the document, once. */
export async function signInvoiceTree(
  document: UblDocument,
  payload: UblPayload,
  issuer: SigningKeyIssuer,
  certificateBase64: string,
  signer: RsaSha1Signer,
): Promise<SignedDocument> {
  const { root, signatureSlot } = document;
  // A second signature would be made over a tree that already holds the first, and its digest
  // would cover that one too.
  if (signatureSlot.children.length > 0) throw new Error("El comprobante ya esta firmado");

  // Taken while the slot is still empty: the enveloped-signature transform removes the signature
  // before a verifier computes the digest, so it must not be part of it here.
  const digestValue = await signer.sha1Base64(utf8(canonicalXml(root)));
  const signedInfo = signedInfoOf(digestValue);
  // Inclusive canonicalization writes the namespaces inherited from the ancestors onto the
  // element. `signedInfo` isn't in the tree yet, so the root's attributes are passed along;
  // without them the signed bytes would differ from those a verifier computes.
  const signature = await signer.signRsaSha1Base64(utf8(canonicalXml(signedInfo, root.attributes)));
  // The very `signedInfo` that was signed goes in; a change to it after the signing would
  // invalidate the signature.
  signatureSlot.children.push(
    xmlElement("ds:Signature", { Id: "GreenterSign" }, [
      signedInfo,
      leaf("ds:SignatureValue", signature),
      branch("ds:KeyInfo", [
        branch("ds:X509Data", [leaf("ds:X509Certificate", certificateBase64)]),
      ]),
    ]),
  );
  const qrText = buildQrText(payload, issuer, document, digestValue);
  return { xml: serializeXml(root), digestValue, qrText };
}

/**
 * The empty URI refers to the whole document. The algorithms named here must match what
 * `canonicalXml` and the signer really do.
 */
const signedInfoOf = (digestValue: string): XmlElement =>
  branch("ds:SignedInfo", [
    algorithm("ds:CanonicalizationMethod", "http://www.w3.org/TR/2001/REC-xml-c14n-20010315"),
    algorithm("ds:SignatureMethod", "http://www.w3.org/2000/09/xmldsig#rsa-sha1"),
    xmlElement("ds:Reference", { URI: "" }, [
      branch("ds:Transforms", [
        algorithm("ds:Transform", "http://www.w3.org/2000/09/xmldsig#enveloped-signature"),
      ]),
      algorithm("ds:DigestMethod", "http://www.w3.org/2000/09/xmldsig#sha1"),
      leaf("ds:DigestValue", digestValue),
    ]),
  ]);

const algorithm = (name: string, identifier: string): XmlElement =>
  xmlElement(name, { Algorithm: identifier }, []);

export function buildQrText(
  payload: UblPayload,
  issuer: Pick<SigningKeyIssuer, "ruc">,
  { totals }: { readonly totals: Pick<UblDocument["totals"], "igv" | "total"> },
  digestValue: string,
): string {
  // A reader finds the fields by position, so their order is fixed. A receipt might begin
  // "20601234567|03|B1A2|7|".
  const fields = [
    issuer.ruc,
    payload.document_type,
    payload.series.trim(),
    String(payload.correlative),
    formatCents(totals.igv),
    formatCents(totals.total),
    payload.issue_date,
    payload.customer.document_type.trim(),
    payload.customer.document_number.trim(),
    digestValue,
  ];
  // A bar inside a field would shift all the fields after it.
  if (fields.some((field) => field.includes("|"))) {
    throw new DeviceSigningUnsupported('Un campo del QR no puede contener "|".');
  }
  // The last field is closed with a bar as well.
  return `${fields.join("|")}|`;
}

const utf8 = (text: string): Uint8Array<ArrayBuffer> => new TextEncoder().encode(text);

/** In pieces: a long document is too much for the arguments of one call. */
export function bytesToBase64(buffer: ArrayBuffer | Uint8Array): string {
  const bytes = new Uint8Array(buffer);
  const pieces: string[] = [];
  // 70,000 bytes make three pieces. They are joined before `btoa`, because 32,768 isn't a multiple
  // of three and encoding each piece alone would leave padding in the middle.
  for (let start = 0; start < bytes.length; start += 32_768) {
    pieces.push(String.fromCharCode(...bytes.subarray(start, start + 32_768)));
  }
  return btoa(pieces.join(""));
}
