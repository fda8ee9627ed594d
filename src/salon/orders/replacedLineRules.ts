import { inTimeOrder } from "#core/calendar";
import { sumRounded } from "#core/db/money/numbers";
import type { OrderLine, OrderLineId } from "#core/db/records/salon";
import { groupBy } from "#core/groupByRules";

// A dish is changed by a line in the place of another one. Devices that are out of touch can each change the same dish, or
// change it while somebody else sends or charges it. The backend says in the end what counts (settle_successor); by these
// rules every device says the same before it hears of it.

/** The lines of accounts, and which came in the place of which. */
export class ReplacedLines {
  private readonly byId: ReadonlyMap<OrderLineId | undefined, OrderLine>;
  private readonly successors: ReadonlyMap<OrderLineId | undefined, readonly OrderLine[]>;
  private readonly paidLater: ReadonlySet<OrderLine | undefined>;

  constructor(lines: readonly OrderLine[]) {
    this.byId = new Map(lines.map((line) => [line.id, line]));
    this.successors = groupBy(
      lines.filter(({ replacesLineId }) => replacesLineId),
      ({ replacesLineId }) => replacesLineId,
    );
    const paidForOthers = lines.filter((line) => line.saleId && this.counted(line) !== line);
    this.paidLater = new Set(paidForOthers.map((line) => this.lineBefore(line)));
  }

  /**
   * Whether another line counts all of this one, which only waits for its void. Of a line that was charged nobody took
   * anything over: it stands by itself once its sale is void.
   */
  isReplaced({ id, releasedSaleIds }: OrderLine): boolean {
    return this.successorsOf(id).some(
      (next) => next.replacedQuantity !== 0 && (!releasedSaleIds || this.standing(next) > 0),
    );
  }

  /** The line with what it adds to those that still stand beside it. */
  counted(line: OrderLine): OrderLine {
    const { quantity, replacedQuantity = 0 } = line;
    const taken = Math.min(replacedQuantity, this.takenOver(line));
    if (taken === replacedQuantity) return line;
    const counted = sumRounded([quantity, -replacedQuantity, taken], 3);
    return { ...line, quantity: counted, replacedQuantity: taken };
  }

  /** Whether it was paid with one that came in its place, before this device heard that it stands all the same. */
  isPaidLater(line: OrderLine): boolean {
    return this.paidLater.has(line);
  }

  /** How much a line has of the one that it replaced, and of those before it. */
  private takenOver(successor: OrderLine): number {
    let line = successor;
    let taken = 0;
    for (let step = 0; step < this.byId.size; step++) {
      const older = this.byId.get(line.replacesLineId);
      if (!older) return sumRounded([taken, line.replacedQuantity ?? 0], 3);
      if (this.heirOf(older) !== line) return taken;
      if (!older.saleId) {
        if (!madeRoom(older)) return taken;
        taken = sumRounded([taken, older.quantity], 3);
      }
      taken = sumRounded([taken, -(older.replacedQuantity ?? 0)], 3);
      line = older;
    }
    return taken;
  }

  /** The nearest one before a line that this one didn't take over. */
  private lineBefore(successor: OrderLine): OrderLine | undefined {
    let line = successor;
    for (let step = 0; step < this.byId.size; step++) {
      const older = this.byId.get(line.replacesLineId);
      if (!older || !madeRoom(older) || this.heirOf(older) !== line) return older;
      line = older;
    }
    return undefined;
  }

  /**
   * Of the lines that replaced the same one, the one that takes it over: one that was charged, else one that stands, else
   * the first. Never one that counts only what it adds already.
   */
  private heirOf({ id }: OrderLine): OrderLine | undefined {
    const [first, ...others] = this.successorsOf(id);
    if (!first || others.length === 0) return first;
    return [first, ...others].sort(
      (a, b) =>
        Number(a.replacedQuantity === 0) - Number(b.replacedQuantity === 0) ||
        this.standing(b) - this.standing(a) ||
        inTimeOrder(a.createdAt, b.createdAt) ||
        inTimeOrder(a.id, b.id),
    )[0];
  }

  /** 2 when the line or one after it was charged, 1 when one of them stands. */
  private standing(line: OrderLine): number {
    const family = new Set([line]);
    for (const { id } of family) for (const next of this.successorsOf(id)) family.add(next);
    return Math.max(...[...family].map(({ saleId, voidedAt }) => (saleId ? 2 : voidedAt ? 0 : 1)));
  }

  private successorsOf(id: OrderLineId): readonly OrderLine[] {
    return this.successors.get(id) ?? [];
  }
}

/** Void, or about to be. What the kitchen has makes room for no other line: a manager takes it off. */
const madeRoom = ({ saleId, voidedAt, voidAuthorizedBy, kitchenStatus }: OrderLine): boolean =>
  !saleId && !voidAuthorizedBy && (voidedAt !== undefined || kitchenStatus === "PENDING");
