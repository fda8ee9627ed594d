import type { TenantId } from "#core/db/records/ids";
import type { StationId } from "#core/db/records/salon";
import { loadDirectPrinterConfig } from "#documents/printers/directPrinterConfig";
import { encodeEscPos } from "#documents/printers/escPosRules";
import { profileFor } from "#documents/printers/printerProfileRules";
import {
  createPrintQueue,
  type PrintQueue,
  type PrintResult,
} from "#documents/printers/printQueue";
import { pickPrintTransport } from "#documents/printers/printTransports";
import type { PrintBlock } from "#documents/tickets/printBlockRules";
import { tillStationId } from "../kitchen/kitchenTicketRules";
import { kitchenPrinterId } from "../kitchen/stationRules";

/** The printers that stand in the kitchens, reached through the shop's network, and the till's own. */
export class KitchenPrinter {
  /** One for each printer: none waits for another one that is off. */
  readonly #queues = new Map<string, PrintQueue>();

  /** Never fails: the result says how it went. */
  async print(
    target: string,
    blocks: readonly PrintBlock[],
    storeId: TenantId,
  ): Promise<PrintResult> {
    const transport = pickPrintTransport();
    if (!transport.rawBytes) {
      const error = "Este equipo no imprime por red: usa la app de escritorio o la de Android";
      return { status: "failed", attempts: 0, error };
    }
    const config = loadDirectPrinterConfig(storeId);
    const bytes = encodeEscPos(blocks, {
      profile: profileFor(config?.brand),
      paper: 80,
      codepage: config?.codepage ?? "cp850",
    });
    const queue =
      this.#queues.get(target) ?? createPrintQueue(transport, { retryDelaysMs: [1500] });
    this.#queues.set(target, queue);
    return queue.enqueue({ printerId: kitchenPrinterId(target), bytes });
  }

  /** Whether this device prints for the kitchens; what is meant for the till takes a ticket printer of its own. */
  canPrint(stationId: StationId, storeId: TenantId): boolean {
    const needsOwn = stationId === tillStationId;
    return (
      pickPrintTransport().rawBytes && (!needsOwn || loadDirectPrinterConfig(storeId) !== null)
    );
  }

  /** With the till's ticket printer, after all that people print there. */
  async printHere(blocks: readonly PrintBlock[], storeId: TenantId): Promise<PrintResult> {
    const printer = loadDirectPrinterConfig(storeId);
    if (!printer) return { status: "failed", attempts: 0, error: "Este equipo no tiene ticketera" };
    const { printTicketBlocks } = await import("#documents/printers/directPrinting");
    return printTicketBlocks(blocks, printer);
  }
}
