import { useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { useSession } from "#app/session";
import type { Soles } from "#core/db/money/cents";
import type { SaleId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { loadDirectPrinterIfAvailable, printSaleTicket } from "../printers/directPrinting";
import { wasPaidInCash } from "../receipt/receiptFactsRules";

interface DirectPrint {
  readonly status: "idle" | "printing" | "printed" | "failed";
  readonly error?: string;
}

/**
 * Prints receipts on this device's own printer, where it has one for the store. One that prints by itself waits until it
 * is known what the customer owes.
 */
export function useDirectReceiptPrint(
  sale: Sale,
  autoPrint: boolean,
  creditBalance: Soles | null | undefined,
) {
  const { storeId, store } = useSession();
  const config = useMemo(() => loadDirectPrinterIfAvailable(storeId), [storeId]);
  const [state, setState] = useState<DirectPrint>({ status: "idle" });
  const lastPrintedByItself = useRef<SaleId | null>(null);

  async function print(openDrawer: boolean) {
    if (!config) return;
    setState({ status: "printing" });
    setState(await printSaleTicket(sale, store, config, openDrawer, creditBalance ?? undefined));
  }

  const printByItself = useEffectEvent(() => {
    if (!config || lastPrintedByItself.current === sale.id) return;
    lastPrintedByItself.current = sale.id;
    void print(config.openDrawer && wasPaidInCash(sale));
  });

  const isReady = autoPrint && creditBalance !== undefined;
  useEffect(() => {
    if (isReady && sale.id) printByItself();
  }, [isReady, sale.id]);

  return {
    ...state,
    enabled: config !== null,
    printerName: config?.printerName,
    /** The drawer stays closed: only charging in cash opens it. */
    reprint: () => void print(false),
  };
}
