/*
 * Turns the untyped body of the service's answer into a typed signing key, or throws an error that
 * names the first thing wrong with it. Each level passes through `asObject`, so a body of the
 * wrong shape ends in the same kind of error as a missing field. Apart from the RUC, texts are
 * only checked for being there: base64, hash and expiry go on as they came.
 */
import type { DeviceSigningKey } from "#core/db/records/deviceSigningKey";
import type { SigningKeyIssuer } from "#core/db/records/electronicDocument";

/** A signing key as the service sent it, checked but not yet imported. */
export interface ParsedSigningKey
  extends Pick<
    DeviceSigningKey,
    "certificateDerBase64" | "certificateSha256" | "expiresAt" | "issuer"
  > {
  readonly privateKeyPkcs8Base64: string;
}

/** Accepts the service's answer whole, or says what it lacks. */
export function parseSigningKeyResponse(body: unknown): ParsedSigningKey {
  const key = asObject(asObject(body).signing_key);
  // Read before the key's own fields, so a fault in the issuer is reported first.
  const issuer = parseIssuer(asObject(key.issuer));
  return {
    privateKeyPkcs8Base64: textOf(key, "private_key_pkcs8_base64"),
    certificateDerBase64: textOf(key, "certificate_der_base64"),
    certificateSha256: textOf(key, "certificate_sha256"),
    expiresAt: textOf(key, "expires_at"),
    issuer,
  };
}

function parseIssuer(issuer: AnswerObject): SigningKeyIssuer {
  const parsed: SigningKeyIssuer = {
    ruc: textOf(issuer, "ruc"),
    legal_name: textOf(issuer, "legal_name"),
    trade_name: typeof issuer.trade_name === "string" ? issuer.trade_name : null,
    address_line: textOf(issuer, "address_line"),
    ubigeo: textOf(issuer, "ubigeo"),
    department: textOf(issuer, "department"),
    province: textOf(issuer, "province"),
    district: textOf(issuer, "district"),
    establishment_code: textOf(issuer, "establishment_code"),
    igv_rate: textOf(issuer, "igv_rate"),
  };
  // `textOf` doesn't trim what it returns, so a RUC with a space beside its eleven digits is
  // refused too.
  if (!/^\d{11}$/.test(parsed.ruc)) throw new Error("La llave de firma llego con un RUC invalido");
  return parsed;
}

type AnswerObject = Readonly<Record<string, unknown>>;

/**
 * Anything but an object becomes an empty one: reading a field then gives undefined, not a
 * TypeError.
 */
const asObject = (value: unknown): AnswerObject =>
  typeof value === "object" && value !== null ? (value as AnswerObject) : {};

function textOf(answer: AnswerObject, field: string): string {
  const value = answer[field];
  if (typeof value === "string" && value.trim()) return value;
  throw new Error(`La llave de firma llego sin ${field}`);
}
