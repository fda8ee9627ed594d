/*
 * Turns a stored kitchen ticket into print blocks and sends them to the right printer: the till's
 * own, or the one of the ticket's station. The text is written first, from the order lines as they
 * are now, so dishes voided in the meantime drop out, and a ticket left without dishes needs no
 * printer at all. Problems with the station's printer come back as failed results, not as
 * exceptions.
 */
import { displayTime } from "#core/calendar";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { ProductId } from "#core/db/records/ids";
import type { KitchenTicket } from "#core/db/records/salon";
import type { PrintResult } from "#documents/printers/printQueue";
import type { PrintBlock } from "#documents/tickets/printBlockRules";
import { sendNumber } from "../account/sendGroupRules";
import { loadKitchenConfig } from "../kitchen/kitchenCategories";
import { tillStationId } from "../kitchen/kitchenTicketRules";
import { KitchenTicketService } from "../kitchen/kitchenTicketService";
import { isValidPrinterTarget, stationPrinterTarget } from "../kitchen/stationRules";
import { loadOrderLines } from "../orders/orderRecords";
import { comandaBlocks } from "./comandaRules";
import type { KitchenPrinter } from "./kitchenPrinter";

/** What a ticket for the kitchens says on paper, and the printer that it is meant for. */
export class TicketPaper {
  private readonly tickets: KitchenTicketService;

  constructor(
    private readonly db: LocalDatabase,
    private readonly printer: Pick<KitchenPrinter, "print" | "printHere">,
  ) {
    this.tickets = new KitchenTicketService(db);
  }

  /** Nothing left to tell counts as printed. */
  async print(ticket: KitchenTicket): Promise<PrintResult> {
    const blocks = await this.write(ticket);
    // Zero attempts, as no printer was asked. Reporting success keeps an empty ticket from being
    // tried again.
    if (!blocks) return { status: "printed", attempts: 0 };
    return ticket.stationId === tillStationId
      ? this.printer.printHere(blocks, ticket.storeId)
      : this.printInKitchen(ticket, blocks);
  }

  private async printInKitchen(
    ticket: KitchenTicket,
    blocks: readonly PrintBlock[],
  ): Promise<PrintResult> {
    const { stations } = await loadKitchenConfig(this.db, ticket);
    const name = stations.find(({ id }) => id === ticket.stationId)?.name ?? "La estacion";
    // The number of earlier failures has a say in which printer is chosen, so a retry may go to
    // another one than the first try.
    const target = stationPrinterTarget(stations, ticket.stationId, ticket.printFailures);
    if (!target) return failure(`${name} no tiene impresora de respaldo`);
    // Checked before the queue sees it, so a wrong address is told at once, with a hint where to
    // correct it.
    if (!isValidPrinterTarget(target)) {
      return failure(
        `La impresora ${target} no es de la red del local: corrígela en Cocinas e impresoras`,
      );
    }
    return this.printer.print(target, blocks, ticket.storeId);
  }

  /** Null when nothing is left to tell: the dishes were voided before anybody read of them. */
  async write(ticket: KitchenTicket): Promise<PrintBlock[] | null> {
    const [board] = await this.tickets.withDishes(ticket, [ticket]);
    const isVoid = ticket.kind === "VOID";
    // A VOID ticket tells only of voided lines, any other only of those still wanted. If one of
    // three dishes was voided before printing, the paper lists two.
    const lines = board?.lines.filter(({ voidedAt }) => Boolean(voidedAt) === isVoid) ?? [];
    if (!board || lines.length === 0) return null;
    // Products that are no longer stored are skipped when the names are collected below, and the
    // paper is still written.
    const products = await this.db.products.bulkGet(lines.map(({ productId }) => productId));
    // The name in the user's record wins over the one on the board, which serves when there is no
    // such record.
    const waiter = await this.db.users.get(board.waiterId);
    return comandaBlocks({
      ...(await this.headOf(ticket)),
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
      isReprint: ticket.takenBy !== undefined, // what another till tried may lie on paper already
      stationId: ticket.stationId,
    });
  }

  /** The till's one paper for all kitchens says which send of the account it is. */
  private async headOf(ticket: KitchenTicket) {
    // A station's paper is headed by the station's name, or Cocina if the station is gone, and
    // carries no round.
    if (ticket.stationId !== tillStationId) {
      const { stations } = await loadKitchenConfig(this.db, ticket);
      return { stationName: stations.find(({ id }) => id === ticket.stationId)?.name ?? "Cocina" };
    }
    const lines = await loadOrderLines(this.db, ticket, ticket.orderId);
    // A void is no new send, so it gets no number. False and 0 both become undefined below.
    const round = ticket.kind !== "VOID" && sendNumber(lines, ticket.sentAt);
    return { stationName: "COMANDA", round: round || undefined };
  }
}

/**
 * For failures found before any printer was asked, hence zero attempts.
 */
const failure = (error: string): PrintResult => ({ status: "failed", attempts: 0, error });
