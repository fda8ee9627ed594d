import { randomBytes, randomUUID } from "node:crypto";
import type { SealedTexts } from "../billing/sealedTexts";
import type { Connection } from "../database/database";

export interface UnlockKey {
  readonly keyId: string;
  /** 32 bytes in base64. */
  readonly key: string;
}

/** The keys under which the tills of a store note the codes of customers' devices. */
export class UnlockKeys {
  constructor(private readonly sealedTexts: SealedTexts) {}

  /** The store's only key, made when it is first asked for. Runs inside a transaction. */
  async keyOf(connection: Connection, storeId: string): Promise<UnlockKey> {
    const fresh = { keyId: randomUUID(), key: randomBytes(32).toString("base64") };
    const values = [storeId, fresh.keyId, this.sealedTexts.seal(fresh.key)];
    await connection.query(
      `insert into private.unlock_keys (tenant_id, key_id, sealed_key) values ($1, $2, $3)
      on conflict (tenant_id) do nothing`,
      values,
    );
    const [stored] = await connection.query<{ keyId: string; sealed: string }>(
      `select key_id as "keyId", sealed_key as sealed from private.unlock_keys where tenant_id = $1 for update`,
      [storeId],
    );
    const key = this.sealedTexts.open(stored?.sealed ?? null);
    if (stored && key) return { keyId: stored.keyId, key };
    // The file that protected it is lost, and the codes noted so far with it.
    await connection.query(
      "update private.unlock_keys set key_id = $2, sealed_key = $3 where tenant_id = $1",
      values,
    );
    return fresh;
  }
}
