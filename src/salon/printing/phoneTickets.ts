import type { LocalDatabase } from "#core/db/localDatabase";
import type { DeviceId, IsoTime, TenantId } from "#core/db/records/ids";
import type { KitchenTicket } from "#core/db/records/salon";
import { kitchenPrintWindowMs } from "../kitchen/kitchenTicketRules";
import { KitchenTicketService } from "../kitchen/kitchenTicketService";
import { haveDishesArrived, tillPart } from "../kitchen/phoneTicketRules";
import type { ComandaPaper } from "./comandaPapers";
import type { KitchenPrinter } from "./kitchenPrinter";
import { TicketPaper } from "./ticketPaper";

interface TillDevice {
  readonly deviceId: () => DeviceId;
  /** The store whose till this is; null where it is none. */
  readonly tillStoreId: () => TenantId | null;
  /** Tells the other devices what this one stored, and learns what they did. */
  readonly agree: () => Promise<void>;
}

/** What phones without printers tell the kitchens, as a till of their store sees it. */
export class PhoneTickets {
  private readonly tickets: KitchenTicketService;
  private readonly paper: TicketPaper;
  /** Since when this till has known of each. */
  private readonly known = new Map<string, number>();

  constructor(
    private readonly db: LocalDatabase,
    private readonly printer: Pick<KitchenPrinter, "print" | "printHere" | "canPrint">,
    private readonly device: TillDevice,
    private readonly clock: () => number = Date.now,
  ) {
    this.tickets = new KitchenTicketService(db);
    this.paper = new TicketPaper(db, printer);
  }

  /** Whether this till has to see to a ticket. Its time for that begins here. */
  notice({ id, forTill, storeId }: KitchenTicket): boolean {
    if (!forTill || storeId !== this.device.tillStoreId()) return false;
    if (!this.known.has(id)) this.known.set(id, this.clock());
    return true;
  }

  /** Answers whether this till prints it now: it is due, and no other one was first. */
  async take(ticket: KitchenTicket, displayMs: number): Promise<boolean> {
    const part = this.partOf(ticket, displayMs);
    if (part === "WAIT" || !(await this.isWhole(ticket))) return false;
    // What was voided before anybody read of it needs no paper, so no printer either.
    if (part === "SHOW") return (await this.paper.write(ticket)) === null;

    const till = this.device.deviceId();
    await this.tickets.take(ticket, ticket.id, till, this.now());
    await this.device.agree(); // out of touch each till prints it: better twice than not at all
    const current = await this.db.kitchenTickets.get(ticket.id);
    return current?.takenBy === till && !current.ackedAt && !current.printedAt;
  }

  /** What was meant for the till's own printer, and nobody printed: people see it here. */
  async getShown(): Promise<ComandaPaper | null> {
    const storeId = this.device.tillStoreId();
    if (!storeId) return null;
    const since = new Date(this.clock() - kitchenPrintWindowMs).toISOString();
    for (const ticket of await this.tickets.getUnconfirmed({ tenantId: storeId, storeId }, since)) {
      const isShown = ticket.forTill && this.partOf(ticket, 0) === "SHOW";
      const blocks = isShown && (await this.isWhole(ticket)) && (await this.paper.write(ticket));
      if (blocks) return { id: ticket.id, blocks };
    }
    return null;
  }

  /** Somebody printed or closed what was shown: no other till needs to. */
  async finishShown(ticketId: string): Promise<void> {
    const storeId = this.device.tillStoreId() ?? "";
    await this.tickets.markPrinted({ tenantId: storeId, storeId }, ticketId, this.now());
  }

  private partOf(ticket: KitchenTicket, displayMs: number) {
    const nowMs = this.clock();
    return tillPart(ticket, {
      till: this.device.deviceId(),
      canPrint: this.printer.canPrint(ticket.stationId, ticket.storeId),
      knownMs: nowMs - (this.known.get(ticket.id) ?? nowMs),
      displayMs,
      nowMs,
    });
  }

  private async isWhole(ticket: KitchenTicket): Promise<boolean> {
    return haveDishesArrived(ticket, await this.db.orderLines.bulkGet([...ticket.lineIds]));
  }

  private readonly now = (): IsoTime => new Date(this.clock()).toISOString();
}
