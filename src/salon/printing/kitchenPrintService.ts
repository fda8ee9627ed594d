import type { LocalDatabase } from "#core/db/localDatabase";
import type { DeviceId, IsoTime, TenantId } from "#core/db/records/ids";
import type { KitchenTicket, OpenOrderId } from "#core/db/records/salon";
import type { Scope } from "#core/db/scopeRules";
import { groupBy } from "#core/groupByRules";
import { runExclusively } from "#core/sync/runExclusively";
import type { PrintResult } from "#documents/printers/printQueue";
import { printsAtOnce } from "../config/kitchenDeliveryRules";
import {
  kitchenPrintDecision,
  kitchenPrintDelayMs,
  kitchenPrintWindowMs,
} from "../kitchen/kitchenTicketRules";
import { KitchenTicketService } from "../kitchen/kitchenTicketService";
import { isUnheard } from "../kitchen/phoneTicketRules";
import type { KitchenPrinter } from "./kitchenPrinter";
import type { PhoneTickets } from "./phoneTickets";
import { TicketPaper } from "./ticketPaper";

const lookAgainMs = 5_000;

/** ARRIVED: a kitchen has it on its display or on paper. FAILED: somebody has to press "Reintentar". */
export type Delivery = "ARRIVED" | "WAITING" | "FAILED";

interface PrintingDevice {
  readonly deviceId: () => DeviceId;
  /** Whether a kitchen's display can see what is sent. */
  readonly isOnline: () => boolean;
}

/**
 * Puts on paper what this device sent and no kitchen's display has shown in time; at a till also what phones sent that
 * can't print. Works as long as something waits, whatever the screen shows.
 */
export class KitchenPrintService {
  private readonly tickets: KitchenTicketService;
  private readonly paper: TicketPaper;
  /** Kitchens whose printer is at work. */
  private readonly busy = new Set<string>();
  private readonly retries = new Map<string, Promise<void>>();
  private timer: ReturnType<typeof setTimeout> | undefined;
  /** When this device was last seen without a connection. */
  private cutOffMs = 0;

  constructor(
    private readonly db: LocalDatabase,
    printer: Pick<KitchenPrinter, "print" | "printHere">,
    private readonly phones: Pick<PhoneTickets, "notice" | "take">,
    private readonly device: PrintingDevice,
    private readonly clock: () => number = Date.now,
  ) {
    this.tickets = new KitchenTicketService(db);
    this.paper = new TicketPaper(db, printer);
  }

  /** Something was sent, or the page has just been opened. */
  readonly wake = (): void => {
    this.look().catch((error: unknown) => console.error("[comandas]", error));
  };

  /** Settles when everything that was due has been printed or has failed. */
  async look(): Promise<void> {
    clearTimeout(this.timer);
    const stores = await this.db.tenants.toCollection().primaryKeys();
    const found = await Promise.all(
      stores.map((id) => this.unconfirmed({ tenantId: id, storeId: id })),
    );
    const open = found
      .flat()
      .filter((ticket) =>
        ticket.forTill
          ? this.phones.notice(ticket)
          : this.isOwn(ticket) && this.decide(ticket, 0).action === "print",
      );
    if (open.length === 0) return;
    clearTimeout(this.timer); // another look can have begun meanwhile
    this.timer = setTimeout(this.wake, lookAgainMs);
    const byKitchen = groupBy(open, ({ storeId, stationId }) => `${storeId}:${stationId}`);
    await Promise.all([...byKitchen].map(([kitchen, tickets]) => this.printDue(kitchen, tickets)));
  }

  /** What this device sent and nobody printed. It waits for somebody to press "Reintentar". */
  async getFailures(scope: Scope): Promise<KitchenTicket[]> {
    const isOnline = this.device.isOnline();
    if (!isOnline) this.cutOffMs = this.clock();
    const displayMs = isOnline ? await this.displayMsOf(scope.storeId) : 0;
    const reachedMs = isOnline ? this.cutOffMs : 0;
    return (await this.unconfirmed(scope))
      .filter(this.isOwn)
      .filter((ticket) =>
        ticket.forTill
          ? isUnheard(ticket, displayMs, this.clock(), reachedMs)
          : this.decide(ticket, 0).action === "gave-up",
      );
  }

  /** How far everything has come that this device told the kitchens of an account. */
  async getDelivery(scope: Scope, orderId: OpenOrderId): Promise<Delivery> {
    const isOfAccount = (ticket: KitchenTicket) => ticket.orderId === orderId;
    const own = (await this.unconfirmed(scope)).filter(this.isOwn);
    if (!own.some(isOfAccount)) return "ARRIVED";
    return (await this.getFailures(scope)).some(isOfAccount) ? "FAILED" : "WAITING";
  }

  /** Prints a ticket once, however often it is asked for meanwhile, or has the tills try again. */
  retry(ticket: KitchenTicket): Promise<void> {
    const running = this.retries.get(ticket.id);
    if (running) return running;
    const retry = this.exclusively(ticket, async () => {
      const current = await this.db.kitchenTickets.get(ticket.id);
      if (!current || current.printedAt || current.ackedAt) return;
      if (current.forTill) await this.tickets.free(current, current.id, this.now());
      else await this.print(current);
    }).finally(() => this.retries.delete(ticket.id));
    this.retries.set(ticket.id, retry);
    return retry;
  }

  private unconfirmed(scope: Scope): Promise<KitchenTicket[]> {
    const since = new Date(this.clock() - kitchenPrintWindowMs).toISOString();
    return this.tickets.getUnconfirmed(scope, since);
  }

  private readonly isOwn = ({ deviceId }: KitchenTicket) => deviceId === this.device.deviceId();

  /** Without a delay "print" means: it may have to be printed yet. */
  private readonly decide = (ticket: KitchenTicket, delayMs: number) =>
    kitchenPrintDecision(ticket, this.clock(), this.device.isOnline(), delayMs);

  /** How long a kitchen's display has time to show a ticket before it is printed. */
  private async displayMsOf(storeId: TenantId): Promise<number> {
    return printsAtOnce(await this.db.tenants.get(storeId)) ? 0 : kitchenPrintDelayMs;
  }

  /** One kitchen's tickets, in the order in which they were sent. */
  private async printDue(kitchen: string, tickets: readonly KitchenTicket[]): Promise<void> {
    if (this.busy.has(kitchen)) return;
    this.busy.add(kitchen);
    try {
      for (const { id, storeId, stationId } of tickets) {
        await this.exclusively({ storeId, stationId }, async () => {
          const displayMs = await this.displayMsOf(storeId);
          // A display, or another tab, can have been faster.
          const current = await this.db.kitchenTickets.get(id);
          if (!current || current.ackedAt || current.printedAt) return;
          const isDue = current.forTill
            ? await this.phones.take(current, displayMs)
            : this.decide(current, displayMs).action === "print";
          if (isDue) await this.print(current);
        });
      }
    } finally {
      this.busy.delete(kitchen);
    }
  }

  /** Several tabs are one device: none prints what another one is printing. */
  private readonly exclusively = (
    { storeId, stationId }: Pick<KitchenTicket, "storeId" | "stationId">,
    work: () => Promise<void>,
  ): Promise<void> => runExclusively(`zelto-kitchen:${this.db.name}:${storeId}:${stationId}`, work);

  /** A ticket that can't be printed keeps the others from nothing. */
  private async print(ticket: KitchenTicket): Promise<void> {
    const result = await this.paper.print(ticket).catch((cause: unknown): PrintResult => {
      console.error("[comandas]", cause);
      return { status: "failed", attempts: 1, error: "No se pudo imprimir la comanda" };
    });
    if (result.status === "printed") {
      await this.tickets.markPrinted(ticket, ticket.id, this.now());
      return;
    }
    const error = result.error || "La impresora no responde";
    const isUntouched = result.attempts === 0 && !ticket.takenBy;
    await this.tickets.markPrintFailed(ticket, ticket.id, error, this.now(), isUntouched);
  }

  private readonly now = (): IsoTime => new Date(this.clock()).toISOString();
}
