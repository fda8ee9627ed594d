import type { Cents } from "#core/db/money/cents";
import type { DeviceId } from "#core/db/records/ids";
import type { OpenOrderId, OrderLine } from "#core/db/records/salon";
import type { Scope } from "#core/db/scopeRules";
import { generateUuid } from "#core/uuid";
import { normalizeLineNote } from "../kitchen/modifierRules";
import type { Actor } from "../orders/openOrderRules";
import type { OpenOrderService } from "../orders/openOrderService";
import { type OrderLineInput, unpaidLines } from "../orders/orderLineRules";
import {
  addedQuantity,
  type ChosenProduct,
  changedOrderLine,
  type LineMaker,
  latestOfLine,
  lineToAddTo,
  type Menu,
  newOrderLine,
} from "./orderEntryRules";

/** What a waiter's taps do to the lines of an account. */
export class OrderEntryService {
  constructor(
    private readonly orders: OpenOrderService,
    private readonly deviceId: () => DeviceId,
  ) {}

  /** Puts a product on the account. Without one it opens a counter order, and answers which. */
  async add(
    scope: Scope,
    orderId: OpenOrderId | null,
    chosen: ChosenProduct,
    menu: Menu,
    actor: Actor,
  ): Promise<OpenOrderId> {
    const added = newOrderLine(chosen, menu, this.maker(actor));
    const { orders } = this;
    return orders.write(async () => {
      if (!orderId) {
        const order = await orders.openOrder({
          ...scope,
          id: generateUuid(),
          type: "COUNTER",
          waiterId: actor.actorId,
          deviceId: this.deviceId(),
          now: actor.now,
        });
        await orders.addLines(scope, order.id, [added]);
        return order.id;
      }
      await this.put(scope, orderId, added);
      return orderId;
    });
  }

  /** On a line that is there already, or on one of its own: what guests saw on their pre-bill stays as it was. */
  private async put(scope: Scope, orderId: OpenOrderId, added: OrderLineInput): Promise<void> {
    const { orders } = this;
    const { lines } = await orders.getOrder(scope, orderId);
    const billed = await orders.getBilledLineIds(scope, orderId);
    const line = lineToAddTo(
      unpaidLines(lines).filter(({ id }) => !billed.has(id)),
      added,
    );
    if (line) {
      const quantity = addedQuantity(line.quantity, added.quantity);
      const { id, createdBy, deviceId, now } = added;
      const maker = { id, createdBy, deviceId, now };
      await orders.replaceLine(scope, line.id, changedOrderLine(line, { quantity }, maker));
    } else {
      await orders.addLines(scope, orderId, [added]);
    }
  }

  /** Nothing left of it takes the line off the account. What is added costs what it costs now. */
  async changeQuantity(
    scope: Scope,
    shown: OrderLine,
    more: number,
    actor: Actor,
    priceNow?: Cents,
  ): Promise<void> {
    const { orders } = this;
    await orders.write(async () => {
      const line = await this.latest(scope, shown);
      const unitPriceCents = priceNow ?? line.unitPriceCents;
      const isBilled = (await orders.getBilledLineIds(scope, line.orderId)).has(line.id);
      if (more > 0 && (isBilled || unitPriceCents !== line.unitPriceCents)) {
        const another = { quantity: more, unitPriceCents };
        const added = changedOrderLine(line, another, this.maker(actor));
        await this.put(scope, line.orderId, added);
        return;
      }
      const quantity = addedQuantity(line.quantity, more);
      if (quantity > 0) {
        const changed = changedOrderLine(line, { quantity }, this.maker(actor));
        await orders.replaceLine(scope, line.id, changed);
      } else {
        await orders.voidLine(scope, line.id, { by: actor.actorId, at: actor.now });
      }
    });
  }

  /** What it weighs now, whatever it weighed before. */
  async changeWeight(
    scope: Scope,
    shown: OrderLine,
    quantity: number,
    actor: Actor,
    price?: Cents,
  ): Promise<void> {
    await this.orders.write(async () => {
      const line = await this.latest(scope, shown);
      const more = addedQuantity(quantity, -line.quantity);
      await this.changeQuantity(scope, line, more, actor, price);
    });
  }

  async changeNote(scope: Scope, shown: OrderLine, text: string, actor: Actor): Promise<void> {
    const note = normalizeLineNote(text);
    const { orders } = this;
    await orders.write(async () => {
      const line = await this.latest(scope, shown);
      const changed = changedOrderLine(line, { note }, this.maker(actor));
      await orders.replaceLine(scope, line.id, changed);
    });
  }

  private async latest(scope: Scope, shown: OrderLine): Promise<OrderLine> {
    const { lines } = await this.orders.getOrder(scope, shown.orderId);
    const line = latestOfLine(lines, shown);
    return unpaidLines(lines).find(({ id }) => id === line.id) ?? line;
  }

  private readonly maker = ({ actorId, now }: Actor): LineMaker => ({
    id: generateUuid(),
    createdBy: actorId,
    deviceId: this.deviceId(),
    now,
  });
}
