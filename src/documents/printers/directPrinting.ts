import type { PrinterInfo } from "#app/host/printers";
import type { TenantId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import type { Issuer } from "../receipt/issuerHeaderRules";
import { taxAuthorityHost } from "../receiptSettings";
import type { PrintBlock } from "../tickets/printBlockRules";
import { buildSaleTicketBlocks } from "../tickets/saleTicket";
import { type DirectPrinterConfig, loadDirectPrinterConfig } from "./directPrinterConfig";
import { drawerPulseBytes, encodeEscPos } from "./escPosRules";
import { profileFor } from "./printerProfileRules";
import { createPrintQueue, type PrintQueue, type PrintResult } from "./printQueue";
import { type PrintTransport, pickPrintTransport } from "./printTransports";

// Tickets straight to a printer, without a print dialog. Only the native hosts can do it.

interface Printing {
  readonly transport: PrintTransport;
  /** One for everything that this device prints: it comes out in the order in which it was asked for. */
  readonly queue: PrintQueue;
}

let chosen: Printing | undefined;

function printing(): Printing {
  if (!chosen) {
    const transport = pickPrintTransport();
    chosen = { transport, queue: createPrintQueue(transport) };
  }
  return chosen;
}

export const isDirectPrintAvailable = (): boolean => printing().transport.rawBytes;

export const listDirectPrinters = async (): Promise<readonly PrinterInfo[]> =>
  isDirectPrintAvailable() ? printing().transport.listPrinters() : [];

/** The store's printer, or null when its tickets go through the print dialog. */
export const loadDirectPrinterIfAvailable = (
  storeId: TenantId | undefined,
): DirectPrinterConfig | null =>
  storeId && isDirectPrintAvailable() ? loadDirectPrinterConfig(storeId) : null;

/** Prints the receipt of a sale, and opens the drawer after it when asked to. */
export const printSaleTicket = (
  sale: Sale,
  issuer: Issuer | null | undefined,
  config: DirectPrinterConfig,
  openDrawer: boolean,
  creditBalance?: number,
): Promise<PrintResult> =>
  printBlocks(buildSaleTicketBlocks(sale, issuer, creditBalance), config, openDrawer);

export const printTicketBlocks = (
  blocks: readonly PrintBlock[],
  config: DirectPrinterConfig,
): Promise<PrintResult> => printBlocks(blocks, config, false);

export const printTestPage = (config: DirectPrinterConfig): Promise<PrintResult> =>
  printBlocks(
    testPageBlocks(`${config.printerName} - ${profileFor(config.brand).label}`),
    config,
    false,
  );

export const openCashDrawer = (config: DirectPrinterConfig): Promise<PrintResult> =>
  send(config, () => drawerPulseBytes(profileFor(config.brand)));

const printBlocks = (
  blocks: readonly PrintBlock[],
  config: DirectPrinterConfig,
  openDrawer: boolean,
): Promise<PrintResult> =>
  send(config, () => {
    const { brand, paper, codepage } = config;
    return encodeEscPos(blocks, { profile: profileFor(brand), paper, codepage, openDrawer });
  });

/** Never fails: a ticket that can't be written is a result like a printer that doesn't answer. */
async function send(
  { printerId }: DirectPrinterConfig,
  encode: () => Uint8Array,
): Promise<PrintResult> {
  if (!isDirectPrintAvailable()) return notPrinted("Impresion directa no disponible");
  try {
    return await printing().queue.enqueue({ printerId, bytes: encode() });
  } catch (cause) {
    return notPrinted(cause instanceof Error ? cause.message : String(cause));
  }
}

const notPrinted = (error: string): PrintResult => ({ status: "failed", attempts: 0, error });

/** Shows whether accents, columns and codes come out right. */
function testPageBlocks(title: string): PrintBlock[] {
  return [
    { kind: "text", text: "PRUEBA DE IMPRESION", align: "center", bold: true, size: 2 },
    { kind: "text", text: title, align: "center" },
    { kind: "separator" },
    { kind: "text", text: "Tildes: á é í ó ú Á É Í Ó Ú ñ Ñ ¿? ¡!" },
    { kind: "columns", left: "Columna izquierda", right: "S/ 12.50" },
    { kind: "separator", char: "=" },
    { kind: "qr", data: `https://${taxAuthorityHost}` },
  ];
}
