import { useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { useSession } from "#app/session";
import type { SaleId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { loadDirectPrinterIfAvailable, printSaleTicket } from "../printers/directPrinting";
import { wasPaidInCash } from "../receipt/receiptFactsRules";

interface DirectPrint {
  readonly status: "idle" | "printing" | "printed" | "failed";
  readonly error?: string;
}

/** Prints receipts on this device's own printer, where it has one for the store. */
export function useDirectReceiptPrint(sale: Sale, autoPrint: boolean) {
  const { storeId, store } = useSession();
  const config = useMemo(() => loadDirectPrinterIfAvailable(storeId), [storeId]);
  const [state, setState] = useState<DirectPrint>({ status: "idle" });
  const lastPrintedByItself = useRef<SaleId | null>(null);

  async function print(openDrawer: boolean) {
    if (!config) return;
    setState({ status: "printing" });
    setState(await printSaleTicket(sale, store, config, openDrawer));
  }

  const printByItself = useEffectEvent(() => {
    if (!config || lastPrintedByItself.current === sale.id) return;
    lastPrintedByItself.current = sale.id;
    void print(config.openDrawer && wasPaidInCash(sale));
  });

  useEffect(() => {
    if (autoPrint && sale.id) printByItself();
  }, [autoPrint, sale.id]);

  return {
    ...state,
    enabled: config !== null,
    printerName: config?.printerName,
    /** The drawer stays closed: only charging in cash opens it. */
    reprint: () => void print(false),
  };
}
