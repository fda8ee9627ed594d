import { readNativeIdentity } from "#app/host/nativeIdentity";
import type { DeviceId, TenantId } from "#core/db/records/ids";
import { secureToken } from "../secureRandom";
import { generateUuid } from "../uuid";
import { readStoredJson, writeStored } from "./browserStorage";
import {
  deriveBusinessIdentity,
  listBusinessKeys,
  readActiveBusiness,
  writeActiveBusiness,
} from "./businessKeys";

/** How the backend knows this installation: the id is public, the secret proves it. */
export interface DeviceIdentity {
  readonly deviceId: DeviceId;
  readonly secret: string;
}

export const deviceIdentityKey = "vendrix_device_identity_v1"; // already saved on devices

let base: DeviceIdentity | null = null;
let derived: { readonly businessId: TenantId; readonly identity: DeviceIdentity } | null = null;
let activations = 0;
let loading: Promise<void> | null = null;

/** Loads the identity, once for the life of the page. Every request to the backend waits for it. */
export function initDeviceIdentity(): Promise<void> {
  loading ??= loadIdentity();
  return loading;
}

async function loadIdentity(): Promise<void> {
  if (!base) {
    try {
      base = parseIdentity(await readNativeIdentity());
    } catch (error) {
      console.warn("[deviceIdentity] identidad nativa no disponible", error);
    }
  }
  try {
    const businessId = readActiveBusiness();
    if (businessId) await selectBusinessKey(businessId);
  } catch {
    // Without its business key the device is known by its base identity.
  }
}

/** The identity of the installation itself. Whoever asks before it is loaded binds a native host to a web identity. */
export function baseDeviceIdentity(): DeviceIdentity {
  base ??= parseIdentity(readStoredJson(deviceIdentityKey)) ?? createIdentity();
  return base;
}

/** The identity in use: the active business's own, else the base identity. */
export const activeDeviceIdentity = (): DeviceIdentity => derived?.identity ?? baseDeviceIdentity();

/** The business whose derived identity is in use; null with the base identity. */
export const activeDeviceBusinessId = (): TenantId | null => derived?.businessId ?? null;

/**
 * Uses the identity of this business from now on, or the base identity when the device holds no key for it.
 * Answers whether the device id in use changed; a later call overtakes one that is still at work.
 */
export async function selectBusinessKey(businessId: TenantId | null): Promise<boolean> {
  activations += 1;
  const activation = activations;
  const previous = derived?.identity.deviceId;

  const known = businessId && listBusinessKeys().includes(businessId) ? businessId : null;
  const identity = known && (await deriveBusinessIdentity(baseDeviceIdentity(), known));
  if (activation !== activations) return false;

  derived = known && identity ? { businessId: known, identity } : null;
  writeActiveBusiness(known);
  return derived?.identity.deviceId !== previous;
}

export type DeviceHeaders = Readonly<Record<"x-device-id" | "x-device-secret", string>>;

export const identityHeaders = ({ deviceId, secret }: DeviceIdentity): DeviceHeaders => ({
  "x-device-id": deviceId,
  "x-device-secret": secret,
});

/** The headers by which the backend knows this device now. */
export const deviceHeaders = (): DeviceHeaders => identityHeaders(activeDeviceIdentity());

/** The headers of this device's identity for a business, whether or not it holds the key yet. */
export async function businessDeviceHeaders(
  businessId: TenantId | null | undefined,
): Promise<DeviceHeaders | undefined> {
  if (!businessId) return undefined;
  return identityHeaders(await deriveBusinessIdentity(baseDeviceIdentity(), businessId));
}

function createIdentity(): DeviceIdentity {
  const identity = { deviceId: generateUuid(), secret: secureToken(32) };
  writeStored("localStorage", deviceIdentityKey, JSON.stringify(identity));
  return identity;
}

function parseIdentity(value: unknown): DeviceIdentity | null {
  const { deviceId, secret } = (value ?? {}) as Record<string, unknown>;
  if (typeof deviceId !== "string" || typeof secret !== "string" || secret.length < 43) return null;
  const isDeviceId = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/.test(deviceId);
  return isDeviceId ? { deviceId, secret } : null;
}
