import type { ProductId, TenantId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import {
  type CountEntries,
  type CountEntry,
  type CountItem,
  countAfterReading,
  foundNow,
  type TypedCount,
} from "./countRules";
import type { CountDetails, CountService, OpenCount } from "./countService";

interface CountState {
  readonly details: CountDetails;
  readonly entries: CountEntries;
  /** This device could not keep an entry: what was counted exists only on the screen. */
  readonly isLosing: boolean;
}

/**
 * A count while people are at it. Each reading and each key finds what the one before it has left, and is kept on the
 * device at once: leaving the screen, a reload or a pulled plug lose nothing.
 */
export class RunningCount {
  #state: CountState;
  #writing: Promise<void> = Promise.resolve();
  readonly #watchers = new Set<() => void>();

  constructor(
    private readonly counts: CountService,
    private readonly storeId: TenantId,
    open: OpenCount & { readonly details: CountDetails },
  ) {
    this.#state = { details: open.details, entries: open.entries, isLosing: false };
  }

  readonly state = (): CountState => this.#state;

  readonly subscribe = (onChange: () => void): (() => void) => {
    this.#watchers.add(onChange);
    return () => this.#watchers.delete(onChange);
  };

  readonly enter = (product: Product, count: TypedCount): void => {
    this.#change(product.id, { ...foundNow(product, count, now()) });
  };

  /** The books are right; below zero they never are. */
  readonly confirm = (product: Product): void => {
    const count = Math.max(0, product.currentStock);
    this.#change(product.id, { ...foundNow(product, count, now()), reason: undefined });
  };

  /** A code was read: answers how many there are now. */
  readonly read = (product: Product, units: number): number => {
    const count = countAfterReading(this.#state.entries.get(product.id), units);
    this.#change(product.id, { ...foundNow(product, count, now()), isScanned: true });
    return count;
  };

  readonly explain = (productId: ProductId, why: Pick<CountEntry, "reason" | "notes">): void => {
    if (this.#state.entries.has(productId)) this.#change(productId, why);
  };

  /** Other tills' counts and earlier sales may have arrived since: what they explain needs no reason. */
  readonly followBooks = async (items: readonly CountItem[]): Promise<readonly CountItem[]> => {
    const known = await this.counts.withBooksWhenCounted(this.storeId, items);
    for (const [index, item] of known.entries()) {
      const { product, systemStock, reason } = item;
      if (item !== items[index]) this.#change(product.id, { systemStock, reason });
    }
    return known;
  };

  /** Gives the way back to how all products stand now: keys turn out to be a code that was read over a quantity. */
  readonly remember = (): (() => void) => {
    const { entries } = this.#state;
    return () => {
      const changed = [...this.#state.entries].filter(([id, entry]) => entries.get(id) !== entry);
      this.#show({ entries });
      for (const [id] of changed) {
        this.#keep(() => this.counts.keepEntry(this.storeId, id, entries.get(id)));
      }
    };
  };

  /** Everything follows the books again. */
  readonly start = (details: CountDetails = this.#state.details): void => {
    this.#show({ details, entries: new Map() });
    this.#keep(() => this.counts.startCount(this.storeId, details));
  };

  /** Resolves when all of it is on the device. */
  readonly kept = (): Promise<void> => this.#writing;

  #change(productId: ProductId, change: Partial<CountEntry>): void {
    const entry = { ...this.#state.entries.get(productId), ...change } as CountEntry;
    this.#show({ entries: new Map(this.#state.entries).set(productId, entry) });
    this.#keep(() => this.counts.keepEntry(this.storeId, productId, entry));
  }

  /** One after the other: the first entry must not be taken away by the start before it. */
  #keep(write: () => Promise<void>): void {
    this.#writing = this.#writing.then(write).catch((error: unknown) => {
      console.error("[conteo]", error);
      this.#show({ isLosing: true });
    });
  }

  #show(change: Partial<CountState>): void {
    this.#state = { ...this.#state, ...change };
    for (const notify of this.#watchers) notify();
  }
}

const now = () => new Date().toISOString();
