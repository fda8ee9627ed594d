import type { LocalDatabase } from "#core/db/localDatabase";

const holdMs = 600_000;

interface HeldRow {
  readonly hash: string;
  readonly since: number;
  readonly message: string;
}

/**
 * Rows that the backend refused. Sending one again is no use until it changes or some time has passed. Kept in memory:
 * after a restart they are tried at once.
 */
export class HeldRows {
  readonly #rows = new Map<string, HeldRow>();

  hold(key: string, hash: string, message: string): void {
    this.#rows.set(key, { hash, since: Date.now(), message });
  }

  release(key: string): void {
    this.#rows.delete(key);
  }

  releaseAll(): void {
    this.#rows.clear();
  }

  releaseAllBut(keys: ReadonlySet<string>): void {
    for (const key of this.#rows.keys()) if (!keys.has(key)) this.#rows.delete(key);
  }

  isHeld(key: string, hash: string): boolean {
    const row = this.#rows.get(key);
    if (!row) return false;
    const isHeld = row.hash === hash && Date.now() - row.since < holdMs;
    if (!isHeld) this.#rows.delete(key);
    return isHeld;
  }

  /** What to tell people, or null when nothing is held. */
  get message(): string | null {
    const [first] = this.#rows.values();
    if (!first) return null;
    const count = this.#rows.size;
    return `${count === 1 ? "1 registro no subio" : `${count} registros no subieron`}: ${first.message}`;
  }
}

const byDatabase = new Map<string, HeldRows>();

export function heldRows(db: LocalDatabase): HeldRows {
  const rows = byDatabase.get(db.name) ?? new HeldRows();
  byDatabase.set(db.name, rows);
  return rows;
}
