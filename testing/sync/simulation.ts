import { collectEnvelopes } from "#core/db/recordEnvelope";
import type { AnyRecord } from "#core/db/secretFields";
import { stableHash } from "#core/db/stableHash";
import { envelopeKey, loadSyncStates } from "#core/db/syncState";
import { planPush } from "#core/sync/pushPlan";
import type { TestBackend } from "../backend/testBackend";
import { testCustomer, testProduct, testShift } from "../records";
import { cancelSale, sell } from "./shop";
import { type Network, openTill, type TestTill } from "./testTill";

// Several tills of one shop do what tills do, in an order that a seed decides: sell, take back, edit, delete, lose the
// connection at any moment, hear no answer, send twice. `check` tells at the end whether anything was lost.

const shiftIds = ["shift-1", "shift-2"];
/** These are never deleted, so that every unit and every sol can be counted. */
const countedProducts = ["product-1", "product-2", "product-3"];
const otherProducts = ["product-4", "product-5", "product-6"];
const customers = ["customer-1", "customer-2"];
const textFields = ["name", "category", "brand", "technicalSpecs"] as const;

interface RecordedSale {
  readonly id: string;
  readonly till: TestTill;
  readonly shiftId: string;
  readonly productId: string;
  readonly quantity: number;
  readonly amount: number;
}

export class Simulation {
  readonly log: string[] = [];
  readonly #random: () => number;
  readonly #tills: TestTill[] = [];
  readonly #sales: RecordedSale[] = [];
  readonly #cancelled = new Set<string>();
  readonly #stock = new Map<string, number>(countedProducts.map((id) => [id, 100]));
  /** By record and field: what each till wrote there last. */
  readonly #edits = new Map<string, Map<TestTill, string | undefined>>();
  #step = 0;

  constructor(seed: number) {
    this.#random = randomNumbers(seed);
  }

  async open(backend: TestBackend): Promise<void> {
    const tillCount = 2 + this.#below(4);
    const [storeId = ""] = await backend.addBusiness();
    for (let count = 0; count < tillCount; count++)
      this.#tills.push(await openTill(backend, storeId));
    const { db } = this.#pick(this.#tills);
    const tenantId = storeId;
    await db.products.bulkAdd(
      [...countedProducts, ...otherProducts].map((id) =>
        testProduct({ id, tenantId, currentStock: 100 }),
      ),
    );
    await db.customers.bulkAdd(customers.map((id) => testCustomer({ id, tenantId })));
    await db.cashShifts.bulkAdd(shiftIds.map((id) => testShift({ id, tenantId })));
    await this.#syncAll();
  }

  /** One thing that happens at one till. */
  async step(): Promise<void> {
    this.#step += 1;
    const till = this.#pick(this.#tills);
    if (this.#random() < 0.35) await this.#sync(till);
    else await this.#work(till);
  }

  /** Lets every till finish its work and answers what went wrong: nothing, if all is well. */
  async check(): Promise<string[]> {
    for (const till of this.#tills) await till.deliverLate();
    await this.#syncAll();
    return [
      ...(await this.#findDisagreements()),
      ...(await this.#findWrongTotals()),
      ...(await this.#findLostEdits()),
    ];
  }

  async #work(till: TestTill): Promise<void> {
    const act = this.#pick([
      this.#sell,
      this.#sell,
      this.#cancel,
      this.#edit,
      this.#edit,
      this.#delete,
      this.#restore,
      this.#closeShift,
    ]);
    await act.call(this, till);
  }

  async #sell(till: TestTill): Promise<void> {
    const productId = this.#pick(countedProducts);
    const shiftId = this.#pick(shiftIds);
    const quantity = 1 + this.#below(3);
    const amount = this.#pick([5, 10, 10, 12.5]);
    const id = `sale-${this.#step}-${this.#below(1e9)}`;
    this.#note(till, `sells ${quantity} ${productId} for ${amount} in ${shiftId}: ${id}`);
    await sell(till, { id, shiftId, productId, quantity, amount });
    this.#sales.push({ id, shiftId, amount, till, productId, quantity });
    this.#moveStock(productId, -quantity);
  }

  /** Only the till that made a sale takes it back: two tills that both pay the money out are another story. */
  async #cancel(till: TestTill): Promise<void> {
    const own = this.#sales.filter((sale) => sale.till === till && !this.#cancelled.has(sale.id));
    if (own.length === 0) return;
    const { id, productId, quantity } = this.#pick(own);
    this.#note(till, `cancels ${id}`);
    this.#cancelled.add(id);
    await cancelSale(till, id);
    this.#moveStock(productId, quantity);
  }

  async #edit(till: TestTill): Promise<void> {
    const [entity, ids] = this.#pick([
      ["products", [...countedProducts, ...otherProducts]],
      ["customers", customers],
    ] as const);
    const id = this.#pick(ids);
    const field = this.#pick(textFields);
    const table = till.db.table<AnyRecord, string>(entity);
    const record = await table.get(id);
    if (!record) return;

    // Few values, so that changes are taken back, too; many, so that a lost one is missed.
    const value = this.#pick([undefined, "A", "B", `${this.#step}`, `${this.#step}`]);
    this.#note(till, `writes ${entity}:${id}.${field} = ${value}`);
    const { [field]: _before, ...others } = record;
    await table.put({ ...others, id, ...(value !== undefined && { [field]: value }) });
    const key = `${entity}:${id}:${field}`;
    const edits = this.#edits.get(key) ?? new Map<TestTill, string | undefined>();
    this.#edits.set(key, edits.set(till, value));
  }

  async #delete(till: TestTill): Promise<void> {
    const id = this.#pick(otherProducts);
    this.#note(till, `deletes ${id}`);
    await till.db.products.delete(id);
  }

  async #restore(till: TestTill): Promise<void> {
    const id = this.#pick(otherProducts);
    if (await till.db.products.get(id)) return;
    this.#note(till, `makes ${id} again`);
    await till.db.products.add(testProduct({ id, tenantId: till.storeId, name: `${this.#step}` }));
  }

  async #closeShift(till: TestTill): Promise<void> {
    const shift = await till.db.cashShifts.get("shift-2");
    if (shift?.status !== "OPEN" || this.#random() < 0.8) return;
    this.#note(till, "closes shift-2");
    await till.db.cashShifts.put({ ...shift, status: "CLOSED", actualCash: this.#step });
  }

  async #sync(till: TestTill): Promise<void> {
    const network = this.#pick<Network>(["on", "on", "on", "deaf", "slow"]);
    this.#note(till, `syncs (${network})`);
    till.network = network;
    till.beforeTransaction = async () => {
      if (this.#random() < 0.1) await this.#work(till);
    };
    const others = this.#tills.filter((other) => other !== till);
    till.beforeRequest = async () => {
      if (this.#random() < 0.1) await this.#pick(others).sync();
    };
    await till.sync();
    till.beforeRequest = async () => {};
    till.beforeTransaction = async () => {};
    till.network = "on";
    if (this.#random() < 0.3) await till.deliverLate();
    await this.#checkPlan(till);
  }

  async #syncAll(): Promise<void> {
    let isQuiet = false;
    for (let round = 0; !isQuiet; round++) {
      if (round === 10) throw new Error("The tills never come to rest.");
      const outcomes = [];
      for (const till of this.#tills) outcomes.push(await till.sync());
      const failure = outcomes.find((outcome) => !outcome.success || outcome.rowError);
      if (failure) throw new Error(failure.error ?? failure.rowError);
      isQuiet = outcomes.every(({ uploaded, dataChanged }) => uploaded === 0 && !dataChanged);
    }
  }

  /** What is found by looking at the written records alone is what a look at all of them finds. */
  async #checkPlan({ db, storeId }: TestTill): Promise<void> {
    const { changes, held } = await planPush(db, [storeId]);
    const states = await loadSyncStates(db, [storeId]);
    const envelopes = await collectEnvelopes(db, [storeId]);
    const changed = envelopes.filter((envelope) => {
      const entry = states.get(envelopeKey(envelope));
      return entry?.hash !== stableHash(envelope.data) || entry.stockOpId;
    });
    const existing = new Set(envelopes.map(envelopeKey));
    const gone = [...states.keys()].filter((key) => !existing.has(key));
    const expected = [...changed.map(envelopeKey), ...gone].sort().join();
    const planned = changes
      .map(({ key }) => key)
      .sort()
      .join();
    if (planned !== expected || held > 0) throw new Error(`Plans ${planned} for ${expected}`);
  }

  async #findDisagreements(): Promise<string[]> {
    const [first] = this.#tills;
    if (!first) return [];
    const { data } = await first.client
      .from("sync_records")
      .select()
      .eq("tenant_id", first.storeId);
    const expected = new Map(
      (data ?? [])
        .filter((row) => !row.deleted_at)
        .map((row) => [`${row.entity}:${row.tenant_id}:${row.id}`, stableHash(row.data)]),
    );
    const problems: string[] = [];
    for (const [index, { db, storeId }] of this.#tills.entries()) {
      const envelopes = await collectEnvelopes(db, [storeId]);
      const records = new Map(envelopes.map((one) => [envelopeKey(one), stableHash(one.data)]));
      for (const key of new Set([...expected.keys(), ...records.keys()])) {
        if (expected.get(key) !== records.get(key))
          problems.push(`till ${index} disagrees on ${key}`);
      }
    }
    return problems;
  }

  async #findWrongTotals(): Promise<string[]> {
    const problems: string[] = [];
    const db = this.#tills[0]?.db;
    const counted = this.#sales.filter(({ id }) => !this.#cancelled.has(id));
    for (const shiftId of shiftIds) {
      const own = counted.filter((sale) => sale.shiftId === shiftId);
      const cash = own.reduce((sum, sale) => sum + sale.amount, 0);
      const shift = await db?.cashShifts.get(shiftId);
      if (shift?.cashSales !== cash || shift.salesCount !== own.length) {
        problems.push(`${shiftId}: ${shift?.cashSales} for ${cash}, ${shift?.salesCount} sales`);
      }
    }
    for (const [productId, stock] of this.#stock) {
      const product = await db?.products.get(productId);
      if (product?.currentStock !== stock) {
        problems.push(`${productId}: ${product?.currentStock} in stock for ${stock}`);
      }
    }
    const kept = await db?.sales.where("status").equals("COMPLETED").count();
    const lines = await db?.saleItems.count();
    if (kept !== counted.length || lines !== this.#sales.length) problems.push("sales were lost");
    return problems;
  }

  /** Who alone wrote a field finds there what he wrote; of several writers, one does. */
  async #findLostEdits(): Promise<string[]> {
    const problems: string[] = [];
    for (const [key, edits] of this.#edits) {
      const [entity = "", id = "", field = ""] = key.split(":");
      if (otherProducts.includes(id)) continue; // a deletion may have taken the edit along
      const record = await this.#tills[0]?.db.table<AnyRecord>(entity).get(id);
      const value = record?.[field] as string | undefined;
      if (![...edits.values()].includes(value)) problems.push(`${key} is ${value}`);
    }
    return problems;
  }

  #moveStock(productId: string, by: number): void {
    this.#stock.set(productId, (this.#stock.get(productId) ?? 0) + by);
  }

  #note(till: TestTill, event: string): void {
    this.log.push(`${this.#step}. till ${this.#tills.indexOf(till)} ${event}`);
  }

  #below(limit: number): number {
    return Math.floor(this.#random() * limit);
  }

  #pick<Item>(items: readonly Item[]): Item {
    return items[this.#below(items.length)] as Item;
  }
}

/** The same numbers for the same seed. */
function randomNumbers(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4_294_967_296;
  };
}
