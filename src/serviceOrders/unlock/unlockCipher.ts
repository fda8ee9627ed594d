import type { TenantId } from "#core/db/records/ids";
import type { SealedUnlock, ServiceOrderId } from "#core/db/records/serviceOrder";
import { requireWebCrypto } from "#core/webCrypto";
import { type UnlockSecret, validateUnlockSecret } from "./unlockSecretRules";

/** The key of a store that seals its customers' codes. */
export interface UnlockKey {
  readonly keyId: string;
  readonly key: CryptoKey;
}

/** The order that a code belongs to: for any other it doesn't open. */
export interface UnlockOwner {
  readonly tenantId: TenantId;
  readonly orderId: ServiceOrderId;
}

export async function sealUnlockCode(
  secret: UnlockSecret,
  { keyId, key }: UnlockKey,
  owner: UnlockOwner,
): Promise<SealedUnlock> {
  const problem = validateUnlockSecret(secret);
  if (problem) throw new Error(problem);
  const { kind, value } = secret;
  const text = JSON.stringify({ kind, value: kind === "PIN" ? value.trim() : value });
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const data = await requireWebCrypto().encrypt(
    { name: "AES-GCM", iv, additionalData: unlockAdditionalData(owner) },
    key,
    new TextEncoder().encode(text),
  );
  return { v: 1, keyId, iv: bytesToBase64(iv), data: bytesToBase64(new Uint8Array(data)) };
}

export async function openUnlockCode(
  sealed: SealedUnlock,
  { keyId, key }: UnlockKey,
  owner: UnlockOwner,
): Promise<UnlockSecret> {
  if (sealed.v !== 1 || sealed.keyId !== keyId) {
    throw new Error("El desbloqueo se cifro con otra llave");
  }
  return parseSecret(await decrypt(sealed, key, unlockAdditionalData(owner)));
}

async function decrypt(
  { iv, data }: SealedUnlock,
  key: CryptoKey,
  additionalData: Uint8Array<ArrayBuffer>,
): Promise<string> {
  const crypto = requireWebCrypto();
  try {
    const algorithm = { name: "AES-GCM", iv: base64ToBytes(iv), additionalData };
    const text = await crypto.decrypt(algorithm, key, base64ToBytes(data));
    return new TextDecoder().decode(text);
  } catch {
    throw new Error("No se pudo abrir el desbloqueo de esta orden");
  }
}

function parseSecret(text: string): UnlockSecret {
  const { kind, value } = parseObject(text);
  if ((kind === "PIN" || kind === "PATTERN") && typeof value === "string") return { kind, value };
  throw new Error("El desbloqueo guardado no es valido");
}

function parseObject(text: string): Readonly<Record<string, unknown>> {
  try {
    return Object(JSON.parse(text));
  } catch {
    return {};
  }
}

/** Stored codes open only with this very text. */
function unlockAdditionalData({ tenantId, orderId }: UnlockOwner): Uint8Array<ArrayBuffer> {
  if (!tenantId.trim() || !orderId.trim()) {
    throw new Error("Falta el negocio o la orden del desbloqueo");
  }
  return new TextEncoder().encode(`zelto-unlock|${tenantId}|${orderId}`);
}

const bytesToBase64 = (bytes: Uint8Array): string => btoa(String.fromCharCode(...bytes));

/** Of either alphabet, with or without the filling at its end. */
export const base64ToBytes = (text: string): Uint8Array<ArrayBuffer> =>
  Uint8Array.from(atob(text.replaceAll("-", "+").replaceAll("_", "/")), (character) =>
    character.charCodeAt(0),
  );
