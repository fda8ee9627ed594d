import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { SealedUnlock } from "#core/db/records/serviceOrder";
import { unlockKeyKey } from "#core/db/syncMeta";
import { requireWebCrypto } from "#core/webCrypto";
import type { UnlockKeyAnswer } from "./requestUnlockKey";
import {
  base64ToBytes,
  openUnlockCode,
  sealUnlockCode,
  type UnlockKey,
  type UnlockOwner,
} from "./unlockCipher";
import type { UnlockSecret } from "./unlockSecretRules";

/** Seals the codes of devices in repair. The store's key is asked for once; from then on it also works offline. */
export class UnlockKeys {
  constructor(
    private readonly db: LocalDatabase,
    /** Null without a connection. */
    private readonly request: (tenantId: TenantId) => Promise<UnlockKeyAnswer | null>,
  ) {}

  /** Gets the key while there is a connection. Without one, another try will do. */
  async prepare(tenantId: TenantId): Promise<void> {
    await this.currentKey(tenantId);
  }

  async seal(secret: UnlockSecret, owner: UnlockOwner): Promise<SealedUnlock> {
    const key = await this.currentKey(owner.tenantId);
    if (!key) throw new Error(unlockKeyMissingText);
    return sealUnlockCode(secret, key, owner);
  }

  async open(sealed: SealedUnlock, owner: UnlockOwner): Promise<UnlockSecret> {
    const key = await this.keyFor(owner.tenantId, sealed.keyId);
    if (!key) {
      throw new Error(
        "Este equipo no tiene la llave para abrir este desbloqueo. Conectelo a internet y vuelva a intentar.",
      );
    }
    return openUnlockCode(sealed, key, owner);
  }

  private async currentKey(tenantId: TenantId): Promise<UnlockKey | null> {
    return (await this.storedKey(tenantId)) ?? this.fetchKey(tenantId);
  }

  private async keyFor(tenantId: TenantId, keyId: string): Promise<UnlockKey | null> {
    const stored = await this.storedKey(tenantId);
    if (stored?.keyId === keyId) return stored;
    const fetched = await this.fetchKey(tenantId);
    return fetched?.keyId === keyId ? fetched : null;
  }

  private async storedKey(tenantId: TenantId): Promise<UnlockKey | null> {
    const entry = await this.db.appMeta.get(unlockKeyKey(tenantId));
    return entry?.cryptoKey ? { keyId: entry.value, key: entry.cryptoKey } : null;
  }

  private async fetchKey(tenantId: TenantId): Promise<UnlockKey | null> {
    const answer = await this.request(tenantId);
    if (!answer) return null;
    const { keyId } = answer;
    const key = await importKey(answer.key);
    const updatedAt = new Date().toISOString();
    await this.db.appMeta.put({
      key: unlockKeyKey(tenantId),
      value: keyId,
      cryptoKey: key,
      updatedAt,
    });
    return { keyId, key };
  }
}

export const unlockKeyMissingText =
  "Este equipo aun no tiene la llave para guardar claves de desbloqueo. Conectelo a internet un momento y vuelva a intentar; la orden se puede guardar sin la clave.";

/** From then on it can seal and open, but nobody reads it out again. */
async function importKey(text: string): Promise<CryptoKey> {
  const bytes = base64ToBytes(text);
  if (bytes.length !== 32) throw new Error("La llave del desbloqueo no tiene 32 bytes");
  return requireWebCrypto().importKey("raw", bytes, "AES-GCM", false, ["encrypt", "decrypt"]);
}
