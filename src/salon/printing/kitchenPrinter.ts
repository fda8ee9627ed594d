import type { TenantId } from "#core/db/records/ids";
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
import { kitchenPrinterId } from "../kitchen/stationRules";

/** The printers that stand in the kitchens, reached through the shop's network. */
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
}
