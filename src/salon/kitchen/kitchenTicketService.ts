import { daySpan, inTimeOrder, limaDate } from "#core/calendar";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { DeviceId, IsoTime } from "#core/db/records/ids";
import type {
  KitchenStatus,
  KitchenTicket,
  OpenOrder,
  OpenOrderId,
  OrderLineId,
} from "#core/db/records/salon";
import { assertScope, isInScope, type Scope } from "#core/db/scopeRules";
import { generateUuid } from "#core/uuid";
import { type OrderWithLines, settleOrder } from "../orders/openOrderService";
import { advanceKitchenStatus, canAdvanceKitchenStatus } from "../orders/orderLineRules";
import {
  loadOpenOrder,
  loadOrderLine,
  loadOrderLines,
  withVoidNames,
} from "../orders/orderRecords";
import {
  type BoardTicket,
  buildKitchenTickets,
  buildSentLineVoid,
  type KitchenMessage,
  nextTicketSeq,
  type VoidMessage,
  voidOrderWithSentLines,
  withTicketPrinted,
  withTicketPrintFailure,
} from "./kitchenTicketRules";

const ticketTables = ["openOrders", "orderLines", "kitchenTickets"] as const;

/** What the kitchens are told, and how far they are. */
export class KitchenTicketService {
  constructor(private readonly db: LocalDatabase) {}

  /** Sends everything new of an account, with one ticket for each kitchen. */
  async sendToKitchen(
    scope: Scope,
    orderId: OpenOrderId,
    message: KitchenMessage,
  ): Promise<OrderWithLines & { readonly tickets: KitchenTicket[] }> {
    const { db } = this;
    return db.transaction("rw", ticketTables, async () => {
      const order = await loadOpenOrder(db, scope, orderId);
      const firstSeq = nextTicketSeq(await this.ticketsSentSameDay(scope, message.now));
      const { lines, tickets } = buildKitchenTickets(
        order,
        await loadOrderLines(db, scope, orderId),
        { ...message, newId: generateUuid, firstSeq },
      );
      await db.orderLines.bulkPut(lines);
      await db.kitchenTickets.bulkAdd(tickets);
      return { order, lines: await loadOrderLines(db, scope, orderId), tickets };
    });
  }

  async ticketsSentSameDay(scope: Scope, now: IsoTime): Promise<KitchenTicket[]> {
    const { from, until } = daySpan(limaDate(now));
    return this.ticketsSent(scope, from, until);
  }

  private async ticketsSent(scope: Scope, from: string, until: string): Promise<KitchenTicket[]> {
    assertScope(scope);
    const { tenantId, storeId } = scope;
    const tickets = await this.db.kitchenTickets
      .where("[tenantId+storeId+sentAt]")
      .between([tenantId, storeId, from], [tenantId, storeId, until])
      .toArray();
    return tickets.sort((a, b) => inTimeOrder(a.sentAt, b.sentAt) || (a.seq ?? 0) - (b.seq ?? 0));
  }

  async voidSentLine(
    scope: Scope,
    lineId: OrderLineId,
    message: VoidMessage,
  ): Promise<OrderWithLines> {
    const { db } = this;
    return db.transaction("rw", [...ticketTables, "users"], async () => {
      const before = await loadOrderLine(db, scope, lineId);
      const order = await loadOpenOrder(db, scope, before.orderId);
      const { line, tickets } = buildSentLineVoid(order, before, {
        ...message,
        newId: generateUuid,
      });
      await db.orderLines.bulkPut(await withVoidNames(db, [line]));
      await db.kitchenTickets.bulkAdd(tickets);
      const settled = await settleOrder(db, scope, order, message.now);
      return { order: settled, lines: await loadOrderLines(db, scope, order.id) };
    });
  }

  async voidOrderWithSent(
    scope: Scope,
    orderId: OpenOrderId,
    message: VoidMessage,
  ): Promise<OrderWithLines> {
    const { db } = this;
    return db.transaction("rw", [...ticketTables, "users"], async () => {
      const { order, lines, tickets } = voidOrderWithSentLines(
        await loadOpenOrder(db, scope, orderId),
        await loadOrderLines(db, scope, orderId),
        { ...message, newId: generateUuid },
      );
      await db.orderLines.bulkPut(await withVoidNames(db, lines));
      await db.kitchenTickets.bulkAdd(tickets);
      await db.openOrders.put(order);
      return { order, lines: await loadOrderLines(db, scope, orderId) };
    });
  }

  async dismissVoid(scope: Scope, ticketId: string, now: IsoTime): Promise<void> {
    await this.update(scope, ticketId, (ticket) => ({
      ...ticket,
      dismissedAt: ticket.dismissedAt ?? now,
      updatedAt: now,
    }));
  }

  /** What this device sent and no kitchen has seen or got on paper, the oldest first. */
  async getUnconfirmed(scope: Scope, deviceId: DeviceId, since: IsoTime): Promise<KitchenTicket[]> {
    const tickets = await this.ticketsSent(scope, since, "\uffff");
    return tickets.filter(
      (ticket) => ticket.deviceId === deviceId && !ticket.ackedAt && !ticket.printedAt,
    );
  }

  async getBoard(scope: Scope, since: IsoTime): Promise<BoardTicket[]> {
    return this.db.transaction("r", ticketTables, async () =>
      this.withDishes(scope, await this.ticketsSent(scope, since, "\uffff")),
    );
  }

  /** The dishes as they are now, also when they went over to another account meanwhile. */
  async withDishes(scope: Scope, tickets: readonly KitchenTicket[]): Promise<BoardTicket[]> {
    const { db } = this;
    return db.transaction("r", ticketTables, async () => {
      const lineIds = [...new Set(tickets.flatMap((ticket) => ticket.lineIds))];
      const lines = byId(await db.orderLines.bulkGet(lineIds));
      const orderIds = new Set([...tickets, ...lines.values()].map(({ orderId }) => orderId));
      const orders = byId<OpenOrder>(await db.openOrders.bulkGet([...orderIds]));
      const tableIds = new Map(
        [...orders.values()].flatMap(({ id, tableId }) =>
          tableId ? [[id, tableId] as const] : [],
        ),
      );
      return tickets.map((ticket) => {
        const order = orders.get(ticket.orderId);
        return {
          ticket,
          waiterId: order?.waiterId ?? ticket.sentBy,
          ...(order?.waiterName && { waiterName: order.waiterName }),
          ...(order && { orderType: order.type }),
          lines: ticket.lineIds.flatMap((id) => {
            const line = lines.get(id);
            return line && isInScope(line, scope) ? [line] : [];
          }),
          tableIds,
        };
      });
    });
  }

  /** A kitchen's screen shows them: their device needn't print them any more. */
  async acknowledge(scope: Scope, ticketIds: readonly string[], now: IsoTime): Promise<void> {
    assertScope(scope);
    const { kitchenTickets } = this.db;
    await this.db.transaction("rw", kitchenTickets, async () => {
      const found = await kitchenTickets.bulkGet([...ticketIds]);
      const news = found.filter(
        (ticket) => ticket !== undefined && isInScope(ticket, scope) && !ticket.ackedAt,
      ) as KitchenTicket[];
      await kitchenTickets.bulkPut(
        news.map((ticket) => ({ ...ticket, ackedAt: now, updatedAt: now })),
      );
    });
  }

  /** Moves dishes forward. One that is further already, or voided, stays as it is. */
  async advanceLines(
    scope: Scope,
    lineIds: readonly OrderLineId[],
    status: KitchenStatus,
    now: IsoTime,
  ): Promise<void> {
    const { db } = this;
    await db.transaction("rw", db.orderLines, async () => {
      for (const lineId of lineIds) {
        const line = await loadOrderLine(db, scope, lineId);
        if (!canAdvanceKitchenStatus(line, status)) continue;
        await db.orderLines.put(advanceKitchenStatus(line, status, now));
      }
    });
  }

  /** This kitchen has done its part of dishes that others prepare, too. */
  async markPartReady(
    scope: Scope,
    ticketId: string,
    lineIds: readonly OrderLineId[],
    now: IsoTime,
  ): Promise<void> {
    await this.update(scope, ticketId, (ticket) => ({
      ...ticket,
      readyLineIds: [...new Set([...(ticket.readyLineIds ?? []), ...lineIds])],
      updatedAt: now,
    }));
  }

  markPrinted(scope: Scope, ticketId: string, now: IsoTime): Promise<KitchenTicket> {
    return this.update(scope, ticketId, (ticket) => withTicketPrinted(ticket, now));
  }

  markPrintFailed(
    scope: Scope,
    ticketId: string,
    error: string,
    now: IsoTime,
  ): Promise<KitchenTicket> {
    return this.update(scope, ticketId, (ticket) => withTicketPrintFailure(ticket, error, now));
  }

  private async update(
    scope: Scope,
    ticketId: string,
    change: (ticket: KitchenTicket) => KitchenTicket,
  ): Promise<KitchenTicket> {
    assertScope(scope);
    const { kitchenTickets } = this.db;
    return this.db.transaction("rw", kitchenTickets, async () => {
      const ticket = await kitchenTickets.get(ticketId);
      if (!ticket || !isInScope(ticket, scope)) {
        throw new Error("La comanda no existe en esta tienda");
      }
      const changed = change(ticket);
      await kitchenTickets.put(changed);
      return changed;
    });
  }
}

const byId = <Row extends { readonly id: string }>(
  rows: readonly (Row | undefined)[],
): ReadonlyMap<string, Row> =>
  new Map(rows.flatMap((row) => (row ? [[row.id, row] as const] : [])));
