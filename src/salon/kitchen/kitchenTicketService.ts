/*
 * Turns the new or voided dishes of an account into kitchen tickets, keeps track of who has seen,
 * printed or served them, and puts them together again for the kitchens' screens. Sending and
 * voiding load the account, correct its place, let pure rules build the changed records, store
 * them and note a paper if the caller can write one. Those steps share one transaction, so dishes,
 * tickets and paper are saved together or not at all. Later changes to a single ticket go through
 * one private method that reads, changes and stores it. Boards are worked out anew on every read
 * from the dishes as they are stored now.
 */
import { daySpan, inTimeOrder, limaDate } from "#core/calendar";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { DeviceId, IsoTime } from "#core/db/records/ids";
import type {
  KitchenStatus,
  KitchenTicket,
  OpenOrder,
  OpenOrderId,
  OrderLine,
  OrderLineId,
} from "#core/db/records/salon";
import { assertScope, isInScope, type Scope } from "#core/db/scopeRules";
import { generateUuid } from "#core/uuid";
import type { PrintBlock } from "#documents/tickets/printBlockRules";
import { isSharedDish } from "../display/kitchenCardRules";
import type { TableView } from "../floor/tableViewRules";
import { type OrderWithLines, settleOrder } from "../orders/openOrderService";
import {
  advanceKitchenStatus,
  canAdvanceKitchenStatus,
  isOrderLineActive,
  isSentToKitchen,
} from "../orders/orderLineRules";
import {
  loadOpenOrder,
  loadOrderLine,
  loadOrderLines,
  withVoidNames,
} from "../orders/orderRecords";
import { type ComandaPaper, notePaper } from "../printing/comandaPapers";
import { movedTo, placeOfGuests, placesOf } from "./guestPlaceRules";
import {
  type BoardTicket,
  buildKitchenTickets,
  buildSentLineVoid,
  isReadableTicket,
  type KitchenMessage,
  nextTicketSeq,
  type VoidMessage,
  voidOrderWithSentLines,
  withTicketPrinted,
  withTicketPrintFailure,
} from "./kitchenTicketRules";
import { freedForTills, takenByTill } from "./phoneTicketRules";

/**
 * A Dexie transaction inside another may only use tables that the outer one has named. A helper
 * that starts to read or write another table needs it added here, or the call fails when it runs.
 */
const boardTables = ["openOrders", "orderLines", "kitchenTickets", "diningTables"] as const;
const ticketTables = [...boardTables, "appMeta"] as const;

/** What the one paper says that tells all kitchens, where they have neither displays nor printers. */
export interface ToldDishes {
  readonly order: OpenOrder;
  readonly label: string;
  /**
   * Just those that a kitchen still has in hand: served dishes and those not meant for a kitchen
   * are left out.
   */
  readonly lines: readonly OrderLine[];
  /** Of the account, as they are stored now. */
  readonly allLines: readonly OrderLine[];
  readonly isVoid: boolean;
}

interface OnPaper {
  /**
   * Whoever passes this gets a paper back. It is called inside the running transaction and has to
   * return its blocks directly, not as a promise.
   */
  readonly writePaper?: ((told: ToldDishes) => readonly PrintBlock[]) | undefined;
}

interface ToldOrder extends OrderWithLines {
  /** It lies on this device until somebody has printed or closed it. */
  readonly paper: ComandaPaper | null;
}

/** What the kitchens are told, and how far they are. */
export class KitchenTicketService {
  constructor(private readonly db: LocalDatabase) {}

  /** Sends everything new of an account, with one ticket for each kitchen. */
  async sendToKitchen(
    scope: Scope,
    orderId: OpenOrderId,
    shown: KitchenMessage & OnPaper,
  ): Promise<ToldOrder & { readonly tickets: KitchenTicket[] }> {
    const { db } = this;
    // Today's tickets are read in the same transaction that adds the new ones, so two sendings on
    // this database can't take the same number.
    return db.transaction("rw", ticketTables, async () => {
      const order = await loadOpenOrder(db, scope, orderId);
      // This has to come before the tickets are built, so that they and the paper name the same
      // place.
      const message = await this.withPlace(order, shown);
      const firstSeq = nextTicketSeq(await this.ticketsSentSameDay(scope, message.now));
      const { lines, tickets } = buildKitchenTickets(
        order,
        await loadOrderLines(db, scope, orderId),
        { ...message, newId: generateUuid, firstSeq },
      );
      // Lines exist already and are replaced. Tickets are added, so an id that was there before
      // would fail the whole sending instead of overwriting a ticket.
      await db.orderLines.bulkPut(lines);
      await db.kitchenTickets.bulkAdd(tickets);
      return { ...(await this.tell(order, lines, message)), tickets };
    });
  }

  /**
   * The day is that of Lima: 19:00 UTC on 1 July and 04:00 UTC on 2 July belong together, while
   * 05:00 UTC starts new numbers.
   */
  async ticketsSentSameDay(scope: Scope, now: IsoTime): Promise<KitchenTicket[]> {
    const { from, until } = daySpan(limaDate(now));
    return this.ticketsSent(scope, from, until);
  }

  /**
   * Reads by the index on store and sentAt. Times are compared as text, which works because ISO
   * times of one format sort by time. The start is included and the end is not, so a ticket at the
   * very end of a day belongs to the next.
   */
  private async ticketsSent(scope: Scope, from: string, until: string): Promise<KitchenTicket[]> {
    assertScope(scope);
    const { tenantId, storeId } = scope;
    const tickets = await this.db.kitchenTickets
      .where("[tenantId+storeId+sentAt]")
      .between([tenantId, storeId, from], [tenantId, storeId, until])
      .filter(isReadableTicket)
      .toArray();
    // Tickets of one sending can have the same time; their number then decides. One without a
    // number, such as a void, counts as 0 and comes before the numbered ones of that moment.
    return tickets.sort((a, b) => inTimeOrder(a.sentAt, b.sentAt) || (a.seq ?? 0) - (b.seq ?? 0));
  }

  /**
   * Voids one dish and tells the kitchen that got it. The caller names only the dish; its account
   * is found through the line, also when the dish has moved to another one.
   */
  async voidSentLine(
    scope: Scope,
    lineId: OrderLineId,
    shown: VoidMessage & OnPaper,
  ): Promise<ToldOrder> {
    const { db } = this;
    // The users are needed to write the name of whoever allowed the void next to the id.
    return db.transaction("rw", [...ticketTables, "users"], async () => {
      const before = await loadOrderLine(db, scope, lineId);
      const order = await loadOpenOrder(db, scope, before.orderId);
      const message = await this.withPlace(order, shown);
      const { line, tickets } = buildSentLineVoid(order, before, {
        ...message,
        newId: generateUuid,
      });
      await db.orderLines.bulkPut(await withVoidNames(db, [line]));
      await db.kitchenTickets.bulkAdd(tickets);
      // It is handed the account without its lines, so the voided line has to be stored before
      // this runs.
      const settled = await settleOrder(db, scope, order, message.now);
      return this.tell(settled, [line], message);
    });
  }

  /**
   * Voids the account with its dishes in one go. The rules return the account in its final state,
   * so it is stored directly and not settled as after a single dish.
   */
  async voidOrderWithSent(
    scope: Scope,
    orderId: OpenOrderId,
    shown: VoidMessage & OnPaper,
  ): Promise<ToldOrder> {
    const { db } = this;
    return db.transaction("rw", [...ticketTables, "users"], async () => {
      const before = await loadOpenOrder(db, scope, orderId);
      const message = await this.withPlace(before, shown);
      const { order, lines, tickets } = voidOrderWithSentLines(
        before,
        await loadOrderLines(db, scope, orderId),
        { ...message, newId: generateUuid },
      );
      await db.orderLines.bulkPut(await withVoidNames(db, lines));
      await db.kitchenTickets.bulkAdd(tickets);
      await db.openOrders.put(order);
      return this.tell(order, lines, message);
    });
  }

  /** The guests can have changed tables since a screen opened their account. */
  private async withPlace<Message extends KitchenMessage>(
    order: OpenOrder,
    message: Message,
  ): Promise<Message> {
    // Where no place is found for the account, the label from the screen stays.
    const label = placeOfGuests(order, await this.places(order)) ?? message.label;
    return { ...message, label };
  }

  /**
   * Loads all tables of the store and not just that of the account, because joined tables are
   * named together, like "Mesas 2 + 3".
   */
  private async places({ tenantId, storeId }: Scope): Promise<TableView[]> {
    const tables = this.db.diningTables.where("[tenantId+storeId]").equals([tenantId, storeId]);
    return placesOf(await tables.toArray());
  }

  /** Notes the paper of what was just sent or voided, unless the kitchens got tickets. */
  private async tell(
    order: OpenOrder,
    lines: readonly OrderLine[],
    { writePaper, label, now }: KitchenMessage & OnPaper,
  ): Promise<ToldOrder> {
    // Read again after the changes were stored, so the caller gets the whole account as it is now.
    // The account itself serves as the scope.
    const allLines = await loadOrderLines(this.db, order, order.id);
    // A voided dish passes this as long as it was sent and not served, which is how a void gets
    // its paper.
    const cooked = lines.filter(isInKitchen);
    const isVoid = cooked.some(({ voidedAt }) => voidedAt);
    // Passing writePaper is the caller's decision; the tickets aren't looked at here. With nothing
    // left to cook or stop there is no paper either, and the caller gets null.
    const paper =
      writePaper && cooked.length > 0
        ? await notePaper(
            this.db,
            order.storeId,
            writePaper({ order, label, lines: cooked, allLines, isVoid }),
            now,
          )
        : null;
    return { order, lines: allLines, paper };
  }

  /** Nobody needs to look at it any more. */
  dismiss(scope: Scope, ticketId: string, now: IsoTime): Promise<KitchenTicket> {
    // Dismissing it twice keeps the first time; only updatedAt moves on.
    return this.update(scope, ticketId, (ticket) => ({
      ...ticket,
      dismissedAt: ticket.dismissedAt ?? now,
      updatedAt: now,
    }));
  }

  /** What no kitchen has seen or got on paper, the oldest first. */
  async getUnconfirmed(scope: Scope, since: IsoTime): Promise<KitchenTicket[]> {
    // The end is a character that sorts after every digit, so the range has no upper limit in
    // time.
    const tickets = await this.ticketsSent(scope, since, "\uffff");
    return tickets.filter((ticket) => !ticket.ackedAt && !ticket.printedAt);
  }

  async getBoard(scope: Scope, since: IsoTime): Promise<BoardTicket[]> {
    // Tickets, dishes, accounts and tables are read in one transaction, so a dish that moves
    // meanwhile can't appear half in its old account.
    return this.db.transaction("r", boardTables, async () =>
      this.withDishes(scope, await this.ticketsSent(scope, since, "\uffff")),
    );
  }

  /** The dishes as they are now, also when they went over to another account meanwhile. */
  async withDishes(scope: Scope, tickets: readonly KitchenTicket[]): Promise<BoardTicket[]> {
    const { db } = this;
    return db.transaction("r", boardTables, async () => {
      // A combo can be on the tickets of several kitchens; each dish is fetched once.
      const lineIds = [...new Set(tickets.flatMap((ticket) => ticket.lineIds))];
      const lines = byId(await db.orderLines.bulkGet(lineIds));
      // Both sources are needed: dishes lead to the accounts they moved to, and tickets to the
      // first account where no dish is found any more.
      const orderIds = new Set([...tickets, ...lines.values()].map(({ orderId }) => orderId));
      const orders = byId<OpenOrder>(await db.openOrders.bulkGet([...orderIds]));
      const places = await this.places(scope);
      return tickets.map((ticket) => {
        // Keeps the order of the ticket. Dishes that are gone, belong to another store or have no
        // list of modifiers are left out.
        const dishes = ticket.lineIds.flatMap((id) => {
          const line = lines.get(id);
          return line && isInScope(line, scope) && Array.isArray(line.modifiers) ? [line] : [];
        });
        // The first dish still to be cooked decides whose ticket this is. If chicken was served on
        // the old account and steak waits on a new one, the ticket shows the new one's waiter and
        // table. With none open the first dish counts, and without dishes the ticket's own
        // account.
        const open = dishes.find((line) => isOrderLineActive(line) && isInKitchen(line));
        const order = orders.get((open ?? dishes[0] ?? ticket).orderId);
        const place = movedTo(ticket.label, order, places);
        // Fields without a value are left out rather than set to undefined. Without an account,
        // the waiter is whoever sent the ticket, and paidAt appears only for a closed account at a
        // table.
        return {
          ticket,
          waiterId: order?.waiterId ?? ticket.sentBy,
          ...(order?.waiterName && { waiterName: order.waiterName }),
          ...(order && { orderType: order.type }),
          ...(place && { movedTo: place }),
          ...(order?.type === "DINE_IN" &&
            order.status === "CLOSED" &&
            order.closedAt && { paidAt: order.closedAt }),
          lines: dishes,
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
      // Ids that are unknown or of another store are passed over silently, unlike in the methods
      // that change a single ticket. Those acknowledged before keep their first time.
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
        // Each line is read just before it is changed, so an id given twice meets its new status
        // the second time. An error at one line undoes the whole call.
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
    // Only the ticket changes: the status of the dish is shared with the other kitchens and must
    // not move yet. The Set lets a dish be reported twice without being listed twice.
    await this.update(scope, ticketId, (ticket) => ({
      ...ticket,
      readyLineIds: [...new Set([...(ticket.readyLineIds ?? []), ...lineIds])],
      updatedAt: now,
    }));
  }

  /** Takes to the table what one kitchen had ready. A dish of several is served with the last of them. */
  async serve(
    scope: Scope,
    ticketId: string,
    lineIds: readonly OrderLineId[],
    now: IsoTime,
  ): Promise<void> {
    const { kitchenTickets, orderLines } = this.db;
    await this.db.transaction("rw", kitchenTickets, orderLines, async () => {
      // Dismissing comes first, so that this kitchen's ticket no longer counts as open when the
      // others are looked through below.
      const { orderId } = await this.dismiss(scope, ticketId, now);
      const sent = await kitchenTickets.where("orderId").equals(orderId).toArray();
      // Tickets that are dismissed or unreadable hold no dish back.
      const unserved = sent.flatMap((ticket) =>
        isReadableTicket(ticket) && !ticket.dismissedAt ? [{ ticket }] : [],
      );
      // Take a combo on the tickets of bar and grill. When the bar serves, the grill's ticket is
      // still open and the combo stays; when the grill serves, the bar's is dismissed and the
      // combo moves to SERVED.
      const served = lineIds.filter((id) => !isSharedDish(unserved, ticketId, id));
      await this.advanceLines(scope, served, "SERVED", now);
    });
  }

  markPrinted(scope: Scope, ticketId: string, now: IsoTime): Promise<KitchenTicket> {
    return this.update(scope, ticketId, (ticket) => withTicketPrinted(ticket, now));
  }

  markPrintFailed(
    scope: Scope,
    ticketId: string,
    error: string,
    now: IsoTime,
    isUntouched?: boolean,
  ): Promise<KitchenTicket> {
    return this.update(scope, ticketId, (ticket) =>
      withTicketPrintFailure(ticket, error, now, isUntouched),
    );
  }

  /** This till is about to print what a phone sent. */
  take(scope: Scope, ticketId: string, till: DeviceId, now: IsoTime): Promise<KitchenTicket> {
    return this.update(scope, ticketId, (ticket) => takenByTill(ticket, till, now));
  }

  free(scope: Scope, ticketId: string, now: IsoTime): Promise<KitchenTicket> {
    return this.update(scope, ticketId, (ticket) => freedForTills(ticket, now));
  }

  /**
   * The change works on the ticket as stored at that moment, not on a copy from a screen. It must
   * return the complete ticket, because the result replaces the record.
   */
  private async update(
    scope: Scope,
    ticketId: string,
    change: (ticket: KitchenTicket) => KitchenTicket,
  ): Promise<KitchenTicket> {
    assertScope(scope);
    const { kitchenTickets } = this.db;
    return this.db.transaction("rw", kitchenTickets, async () => {
      const ticket = await kitchenTickets.get(ticketId);
      // A ticket of another store gets the same answer as one that doesn't exist, and nothing is
      // written.
      if (!ticket || !isInScope(ticket, scope)) {
        throw new Error("La comanda no existe en esta tienda");
      }
      const changed = change(ticket);
      await kitchenTickets.put(changed);
      return changed;
    });
  }
}

/** It waits there, or stands ready: what was served nobody can stop any more. */
const isInKitchen = (line: OrderLine): boolean =>
  isSentToKitchen(line) && line.kitchenStatus !== "SERVED" && !line.noKitchen;

/**
 * Dexie's bulkGet leaves undefined in the place of each id it doesn't find; those are dropped
 * here.
 */
const byId = <Row extends { readonly id: string }>(
  rows: readonly (Row | undefined)[],
): ReadonlyMap<string, Row> =>
  new Map(rows.flatMap((row) => (row ? [[row.id, row] as const] : [])));
