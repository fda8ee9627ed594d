/*
 * Holds the printer list, the store's printer settings, a loading flag and one message as React
 * state. The list is read on mount and again through refresh. Each edit goes through change, which
 * sets the state and saves the same value, so the two stay in step. Tests of the printer and the
 * drawer work with the settings in state and leave their outcome in the message.
 */
import { useEffect, useEffectEvent, useState } from "react";
import type { PrinterInfo } from "#app/host/printers";
import type { TenantId } from "#core/db/records/ids";
import {
  type DirectPrinterConfig,
  loadDirectPrinterConfig,
  saveDirectPrinterConfig,
} from "./directPrinterConfig";
import { listDirectPrinters, openCashDrawer, printTestPage } from "./directPrinting";
import type { PaperWidth } from "./printerProfileRules";
import type { PrintResult } from "./printQueue";

interface Message {
  readonly kind: "ok" | "error";
  readonly text: string;
}

/** The printer of one store on this device. Every change counts at once. */
export function useDirectPrinterSettings(storeId: TenantId, defaultPaper: PaperWidth) {
  const [printers, setPrinters] = useState<readonly PrinterInfo[]>([]);
  const [settings, setSettings] = useState(() => loadDirectPrinterConfig(storeId));
  const [loading, setLoading] = useState(false);
  const [message, setMessage] = useState<Message | null>(null);

  async function refresh() {
    setLoading(true);
    setMessage(null);
    try {
      setPrinters(await listDirectPrinters());
    } catch (cause) {
      // A thrown value that isn't an Error gives false and an empty message gives "", so both fall
      // through to the Spanish text.
      const reason = cause instanceof Error && cause.message;
      setMessage({ kind: "error", text: reason || "No se pudo leer las impresoras" });
    }
    setLoading(false);
  }

  // The effect event keeps refresh out of the dependencies, so a new render doesn't read the list
  // again.
  const listAtFirst = useEffectEvent(refresh);
  useEffect(() => void listAtFirst(), []);

  function change(next: DirectPrinterConfig | null) {
    setSettings(next);
    saveDirectPrinterConfig(storeId, next);
  }

  function update(changes: Partial<DirectPrinterConfig>) {
    // Later spreads win: defaults, current settings, changes. While settings are null, a change of
    // paper alone still has the printerId "", so null is saved.
    const next = { ...newSettings(defaultPaper), ...settings, ...changes };
    change(next.printerId ? next : null);
  }

  async function test(print: typeof printTestPage, success: string) {
    if (!settings) return;
    setMessage(null);
    setMessage(messageOf(await print(settings), success));
  }

  return {
    printers,
    settings,
    loading,
    message,
    refresh,
    update,
    /** An id that isn't in the list leaves the store without a printer of its own. */
    choosePrinter(id: string) {
      const printer = printers.find((listed) => listed.id === id);
      if (printer) update({ printerId: printer.id, printerName: printer.name });
      else change(null);
    },
    runTest: () => test(printTestPage, "Página de prueba enviada"),
    runDrawer: () => test(openCashDrawer, "Pulso enviado al cajón"),
  };
}

const newSettings = (paper: PaperWidth): DirectPrinterConfig => ({
  printerId: "",
  printerName: "",
  brand: "generic",
  paper,
  codepage: "cp850",
  openDrawer: false,
});

const messageOf = (result: PrintResult, success: string): Message =>
  result.status === "printed"
    ? { kind: "ok", text: success }
    : { kind: "error", text: result.error };
