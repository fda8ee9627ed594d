import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime, TenantId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";
import type { SaleCorrectionService } from "#pos/sales/corrections/saleCorrectionService";
import type { openTestTill } from "../../testTill";
import type { TestTill } from "../testTill";

/** One of the tills of a simulated business, with its services. */
export interface SimulatedTill extends TestTill {
  readonly name: string;
  readonly services: ReturnType<typeof openTestTill>;
  readonly corrections: SaleCorrectionService;
}

/** What a kind of work needs of the business in which it happens. */
export interface SimulatedBusiness {
  /** The main store and its branch. */
  readonly storeIds: readonly [TenantId, TenantId];
  readonly boss: User;
  below(limit: number): number;
  pick<Item>(items: readonly Item[]): Item;
  chance(share: number): boolean;
  /** Writes down what a till does. */
  note(till: SimulatedTill, event: string): void;
}

export interface StockMoveInRecords {
  readonly productId: string;
  readonly at: IsoTime;
  readonly by: number;
}

/** What people do at a till, and what must be true of it in the end. Each feature brings its own. */
export interface Work {
  /** Each as often as it stands here. */
  readonly acts: readonly ((till: SimulatedTill) => Promise<void>)[];
  /** Writes what a store starts with. */
  readonly prepare?: (db: LocalDatabase, storeId: TenantId) => Promise<void>;
  /** All that its records say about the stock. */
  readonly stockMoves?: (db: LocalDatabase) => Promise<StockMoveInRecords[]>;
  /** What went wrong, seen from any till. */
  readonly check: (db: LocalDatabase) => Promise<string[]>;
}

/** The products that every work moves and nobody deletes. Each store starts with 100 of both. */
export const countedProducts = (storeId: TenantId): string[] => [
  `${storeId}:bread`,
  `${storeId}:milk`,
];

/** Two things that happen one after the other never bear the same time. */
export const pause = (): Promise<void> => new Promise((done) => setTimeout(done, 2));

export const now = (): IsoTime => new Date().toISOString();

/** What people try and a rule refuses is no fault. Everything else that goes wrong is one. */
export function refusal(error: Error): undefined {
  if (error.name !== "Error") throw error;
}
