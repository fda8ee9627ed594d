import type { TenantId } from "#core/db/records/ids";
import { readStored, readStoredJson, removeStored, writeStored } from "./browserStorage";
import type { DeviceIdentity } from "./deviceIdentity";

// A device that works for a further business is another device there, with an identity worked out
// from its base identity: no second secret is stored. The names are already saved on devices.
const keysKey = "vendrix_device_business_keys_v1";
const activeKey = "vendrix_device_business_active_v1";

/** Every registered device id of a further business depends on it: never change it for a running platform. */
const label: string = import.meta.env.VITE_DEVICE_KEY_LABEL ?? "zelto-device-business";

/** The businesses for which this device holds an identity of its own. */
export function listBusinessKeys(): readonly TenantId[] {
  const stored = readStoredJson(keysKey);
  if (!Array.isArray(stored)) return [];
  return stored.filter((id): id is TenantId => typeof id === "string" && id !== "");
}

export function addBusinessKey(businessId: TenantId): void {
  const known = listBusinessKeys();
  if (known.includes(businessId)) return;
  writeStored("localStorage", keysKey, JSON.stringify([...known, businessId]));
}

/** The window's own choice counts, also when it chose none; a new window takes over the last choice. */
export function readActiveBusiness(): TenantId | null {
  return readStored("sessionStorage", activeKey) ?? readStored("localStorage", activeKey) ?? null;
}

export function writeActiveBusiness(businessId: TenantId | null): void {
  writeStored("sessionStorage", activeKey, businessId ?? "");
  if (businessId) writeStored("localStorage", activeKey, businessId);
  else removeStored("localStorage", activeKey);
}

/** For a device that gets another identity: the keys were worked out from the old one. */
export function forgetBusinessKeys(): void {
  removeStored("localStorage", keysKey);
  writeActiveBusiness(null);
}

/** The same base identity and business always give the same identity. */
export async function deriveBusinessIdentity(
  { deviceId, secret }: DeviceIdentity,
  businessId: TenantId,
): Promise<DeviceIdentity> {
  const name = encode(`${label}|${deviceId}|${businessId}`);
  const digest = new Uint8Array(await crypto.subtle.digest("SHA-256", name));

  const algorithm = { name: "HMAC", hash: "SHA-256" };
  const key = await crypto.subtle.importKey("raw", encode(secret), algorithm, false, ["sign"]);
  const tag = await crypto.subtle.sign("HMAC", key, encode(`${label}|${businessId}`));
  return { deviceId: uuidFromDigest(digest), secret: toBase64Url(new Uint8Array(tag)) };
}

const encode = (text: string) => new TextEncoder().encode(text);

/** Version 8: a UUID whose digits were worked out, not drawn. */
function uuidFromDigest(digest: Uint8Array): string {
  return Array.from(digest.subarray(0, 16), (byte, index) => {
    if (index === 6) return (byte & 0x0f) | 0x80;
    if (index === 8) return (byte & 0x3f) | 0x80;
    return byte;
  })
    .map((byte) => byte.toString(16).padStart(2, "0"))
    .join("")
    .replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, "$1-$2-$3-$4-$5");
}

const toBase64Url = (bytes: Uint8Array): string =>
  btoa(String.fromCharCode(...bytes))
    .replaceAll("+", "-")
    .replaceAll("/", "_")
    .replaceAll("=", "");
