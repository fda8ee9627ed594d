import { displayTime } from "#core/calendar";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { DeviceId, IsoTime, ProductId } from "#core/db/records/ids";
import type { KitchenTicket, OpenOrderId } from "#core/db/records/salon";
import type { Scope } from "#core/db/scopeRules";
import { groupBy } from "#core/groupByRules";
import { runExclusively } from "#core/sync/runExclusively";
import type { PrintBlock } from "#documents/tickets/printBlockRules";
import { printsAtOnce } from "../config/kitchenDeliveryRules";
import { loadKitchenConfig } from "../kitchen/kitchenCategories";
import {
  kitchenPrintDecision,
  kitchenPrintDelayMs,
  kitchenPrintWindowMs,
} from "../kitchen/kitchenTicketRules";
import { KitchenTicketService } from "../kitchen/kitchenTicketService";
import { isValidPrinterTarget, stationPrinterTarget } from "../kitchen/stationRules";
import { comandaBlocks } from "./comandaRules";
import type { KitchenPrinter } from "./kitchenPrinter";

const lookAgainMs = 5_000;

/** ARRIVED: a kitchen has it on its display or on paper. FAILED: somebody has to press "Reintentar". */
export type Delivery = "ARRIVED" | "WAITING" | "FAILED";

interface PrintingDevice {
  readonly deviceId: () => DeviceId;
  /** Whether a kitchen's display can see what is sent. */
  readonly isOnline: () => boolean;
}

/**
 * Puts on paper what this device sent and no kitchen's display has shown in time. Works as long as something waits,
 * whatever the screen shows.
 */
export class KitchenPrintService {
  private readonly tickets: KitchenTicketService;
  /** Kitchens whose printer is at work. */
  private readonly busy = new Set<string>();
  private readonly retries = new Map<string, Promise<void>>();
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly db: LocalDatabase,
    private readonly printer: Pick<KitchenPrinter, "print">,
    private readonly device: PrintingDevice,
    private readonly clock: () => number = Date.now,
  ) {
    this.tickets = new KitchenTicketService(db);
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
    const open = found.flat().filter((ticket) => this.decide(ticket, 0).action === "print");
    if (open.length === 0) return;
    clearTimeout(this.timer); // another look can have begun meanwhile
    this.timer = setTimeout(this.wake, lookAgainMs);
    const byKitchen = groupBy(open, ({ storeId, stationId }) => `${storeId}:${stationId}`);
    await Promise.all([...byKitchen].map(([kitchen, tickets]) => this.printDue(kitchen, tickets)));
  }

  /** What no printer took. It waits for somebody to press "Reintentar". */
  async getFailures(scope: Scope): Promise<KitchenTicket[]> {
    const tickets = await this.unconfirmed(scope);
    return tickets.filter((ticket) => this.decide(ticket, 0).action === "gave-up");
  }

  /** How far everything has come that this device told the kitchens of an account. */
  async getDelivery(scope: Scope, orderId: OpenOrderId): Promise<Delivery> {
    const tickets = (await this.unconfirmed(scope)).filter((ticket) => ticket.orderId === orderId);
    if (tickets.length === 0) return "ARRIVED";
    const isLost = tickets.some((ticket) => this.decide(ticket, 0).action === "gave-up");
    return isLost ? "FAILED" : "WAITING";
  }

  /** Prints a ticket once, however often it is asked for meanwhile. */
  retry(ticket: KitchenTicket): Promise<void> {
    const running = this.retries.get(ticket.id);
    if (running) return running;
    const retry = this.exclusively(ticket, async () => {
      const current = await this.db.kitchenTickets.get(ticket.id);
      if (current && !current.printedAt && !current.ackedAt) await this.print(current);
    }).finally(() => this.retries.delete(ticket.id));
    this.retries.set(ticket.id, retry);
    return retry;
  }

  private unconfirmed(scope: Scope): Promise<KitchenTicket[]> {
    const since = new Date(this.clock() - kitchenPrintWindowMs).toISOString();
    return this.tickets.getUnconfirmed(scope, this.device.deviceId(), since);
  }

  /** Without a delay "print" means: it may have to be printed yet. */
  private readonly decide = (ticket: KitchenTicket, delayMs: number) =>
    kitchenPrintDecision(ticket, this.clock(), this.device.isOnline(), delayMs);

  /** One kitchen's tickets, in the order in which they were sent. */
  private async printDue(kitchen: string, tickets: readonly KitchenTicket[]): Promise<void> {
    if (this.busy.has(kitchen)) return;
    this.busy.add(kitchen);
    try {
      for (const ticket of tickets) {
        await this.exclusively(ticket, async () => {
          const store = await this.db.tenants.get(ticket.storeId);
          const delayMs = printsAtOnce(store) ? 0 : kitchenPrintDelayMs;
          // A display, or another tab, can have been faster.
          const current = await this.db.kitchenTickets.get(ticket.id);
          if (current && this.decide(current, delayMs).action === "print")
            await this.print(current);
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
    const problem = await this.printOnPaper(ticket).catch((cause: unknown) => {
      console.error("[comandas]", cause);
      return "No se pudo imprimir la comanda";
    });
    if (problem) await this.tickets.markPrintFailed(ticket, ticket.id, problem, this.now());
    else await this.tickets.markPrinted(ticket, ticket.id, this.now());
  }

  private readonly now = (): IsoTime => new Date(this.clock()).toISOString();

  /** Answers why it failed, or null. */
  private async printOnPaper(ticket: KitchenTicket): Promise<string | null> {
    const { stations } = await loadKitchenConfig(this.db, ticket);
    const name = stations.find(({ id }) => id === ticket.stationId)?.name;
    const blocks = await this.comandaOf(ticket, name ?? "Cocina");
    if (!blocks) return null;
    const target = stationPrinterTarget(stations, ticket.stationId, ticket.printFailures);
    if (!target) return `${name ?? "La estacion"} no tiene impresora de respaldo`;
    if (!isValidPrinterTarget(target)) {
      return `La impresora ${target} no es de la red del local: corrígela en Cocinas e impresoras`;
    }
    const result = await this.printer.print(target, blocks, ticket.storeId);
    return result.status === "printed" ? null : result.error || "La impresora no responde";
  }

  /** Null when nothing is left to tell: the dishes were voided before anybody read of them. */
  private async comandaOf(
    ticket: KitchenTicket,
    stationName: string,
  ): Promise<PrintBlock[] | null> {
    const [board] = await this.tickets.withDishes(ticket, [ticket]);
    const isVoid = ticket.kind === "VOID";
    const lines = board?.lines.filter(({ voidedAt }) => Boolean(voidedAt) === isVoid) ?? [];
    if (!board || lines.length === 0) return null;
    const products = await this.db.products.bulkGet(lines.map(({ productId }) => productId));
    const waiter = (await this.db.users.get(board.waiterId)) ?? { name: board.waiterName };
    return comandaBlocks({
      stationName,
      label: board.movedTo ?? ticket.label,
      waiterName: waiter?.name ?? board.waiterName,
      orderType: board.orderType,
      seq: ticket.seq,
      sentAt: displayTime(ticket.sentAt),
      lines,
      productNames: new Map<ProductId, string>(
        products.flatMap((product) => (product ? [[product.id, product.name] as const] : [])),
      ),
      isVoid,
      stationId: ticket.stationId,
    });
  }
}
