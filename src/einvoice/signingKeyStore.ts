import type { LocalDatabase } from "#core/db/localDatabase";
import type { DeviceSigningKey } from "#core/db/records/deviceSigningKey";
import type { TenantId } from "#core/db/records/ids";
import { requireWebCrypto } from "#core/webCrypto";
import type { ParsedSigningKey } from "./signingKeyAnswer";

/** The keys with which this device signs electronic documents, one for each store. */
export class SigningKeyStore {
  constructor(private readonly db: LocalDatabase) {}

  /** Replaces the key that the store had. */
  async saveSigningKey(
    tenantId: TenantId,
    { privateKeyPkcs8Base64, ...key }: ParsedSigningKey,
    deviceLabel: string,
    now = new Date(),
  ): Promise<DeviceSigningKey> {
    const record: DeviceSigningKey = {
      ...key,
      tenantId,
      privateKey: await importSigningKey(keyBase64ToBytes(privateKeyPkcs8Base64)),
      deviceLabel,
      importedAt: now.toISOString(),
    };
    await this.db.deviceSigningKeys.put(record);
    return record;
  }

  /** The store's key, also when it has expired. */
  findSigningKey(tenantId: TenantId): Promise<DeviceSigningKey | undefined> {
    return this.db.deviceSigningKeys.get(tenantId);
  }

  async getValidSigningKey(tenantId: TenantId, now = new Date()): Promise<DeviceSigningKey | null> {
    const key = await this.findSigningKey(tenantId);
    const isUsable =
      key?.privateKey?.type === "private" && Date.parse(key.expiresAt) > now.getTime();
    return isUsable ? key : null;
  }

  /** From then on the service signs the store's documents. */
  async removeSigningKey(tenantId: TenantId): Promise<void> {
    await this.db.deviceSigningKeys.delete(tenantId);
  }
}

/** The key can sign from then on, but nobody can read it out again. The bytes handed in are wiped. */
async function importSigningKey(pkcs8: Uint8Array<ArrayBuffer>): Promise<CryptoKey> {
  const algorithm = { name: "RSASSA-PKCS1-v1_5", hash: "SHA-1" };
  try {
    return await requireWebCrypto().importKey("pkcs8", pkcs8, algorithm, false, ["sign"]);
  } finally {
    pkcs8.fill(0);
  }
}

const keyBase64ToBytes = (base64: string): Uint8Array<ArrayBuffer> =>
  Uint8Array.from(atob(base64.replace(/\s/g, "")), (character) => character.charCodeAt(0));
