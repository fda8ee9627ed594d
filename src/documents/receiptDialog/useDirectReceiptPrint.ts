import { useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import type { SaleId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import type { Tenant } from "#core/db/records/tenant";
import { loadDirectPrinterIfAvailable, printSaleTicket } from "../printers/directPrinting";
import { wasPaidInCash } from "../receipt/receiptFactsRules";

interface DirectPrint {
  readonly status: "idle" | "printing" | "printed" | "failed";
  readonly error?: string;
}

/** Prints receipts on this device's own printer, where it has one for the store. */
export function useDirectReceiptPrint(
  sale: Sale,
  tenant: Tenant | null | undefined,
  autoPrint: boolean,
) {
  const storeId = tenant?.id;
  const config = useMemo(() => loadDirectPrinterIfAvailable(storeId), [storeId]);
  const [state, setState] = useState<DirectPrint>({ status: "idle" });
  const lastPrintedByItself = useRef<SaleId | null>(null);

  async function print(openDrawer: boolean) {
    if (!config) return;
    setState({ status: "printing" });
    setState(await printSaleTicket(sale, tenant, config, openDrawer));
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
