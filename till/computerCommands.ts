import type { HostCommands } from "./hostRoutes";
import { openExternal } from "./openExternal";
import type { Printer } from "./printers/printer";
import { listPrinters, sendToPrinter } from "./printers/printers";

/** What the application asks of the computer itself. `networkPrinters` are those that the computer doesn't list. */
export const computerCommands = (networkPrinters: () => readonly Printer[]): HostCommands => ({
  open_external: ({ url }) => openExternal(url),
  printer_list: () => listPrinters(networkPrinters()),
  printer_send: ({ printerId, data }) => sendToPrinter(printerId, data, networkPrinters()),
});
