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
  /** Why these photos aren't at the backend. What they belong to is. */
  readonly #photos = new Map<string, string>();

  hold(key: string, hash: string, message: string): void {
    this.#rows.set(key, { hash, since: Date.now(), message });
  }

  release(key: string): void {
    this.#rows.delete(key);
  }

  /** `problem` is null once the backend has it, or needs it no more. */
  notePhoto(key: string, problem: string | null): void {
    if (problem) this.#photos.set(key, problem);
    else this.#photos.delete(key);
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
    const [row] = this.#rows.values();
    if (row) return `${counted(this.#rows.size, "registro")}: ${row.message}`;
    const [problem] = this.#photos.values();
    return problem ? `${counted(this.#photos.size, "foto")}: ${problem}` : null;
  }
}

const counted = (count: number, what: string): string =>
  count === 1 ? `1 ${what} no subio` : `${count} ${what}s no subieron`;

const byDatabase = new Map<string, HeldRows>();

export function heldRows(db: LocalDatabase): HeldRows {
  const rows = byDatabase.get(db.name) ?? new HeldRows();
  byDatabase.set(db.name, rows);
  return rows;
}
