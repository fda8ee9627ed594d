import { useEffect, useState } from "react";
import { setSaleInProgress } from "#app/boot/saleInProgress";
import { serviceRegistry } from "#app/serviceRegistry";
import type { TenantId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { saleSource } from "./recordSources";
import { useStoreRecords } from "./useStoreRecords";

/** The sales of the store, and the one that a dialog is about. */
export function useSalesManager(storeId: TenantId | null) {
  const sales = useStoreRecords(saleSource, storeId);
  const [saleToReprint, setSaleToReprint] = useState<Sale | null>(null);
  const [saleToChangePayment, setSaleToChangePayment] = useState<Sale | null>(null);
  const [saleToCancel, setSaleToCancel] = useState<Sale | null>(null);
  const [hasActiveSale, setHasActiveSale] = useState(false);

  useEffect(() => {
    setSaleInProgress(hasActiveSale);
    return () => setSaleInProgress(false);
  }, [hasActiveSale]);

  return {
    sales: sales.rows,
    /** Those of the last days are here / all are here. */
    hasRecentSales: sales.hasFirst,
    hasAllSales: sales.hasAll,
    saleToReprint,
    setSaleToReprint,
    saleToChangePayment,
    setSaleToChangePayment,
    saleToCancel,
    setSaleToCancel,
    /** The ticket at the counter holds products. */
    hasActiveSale,
    setHasActiveSale,
    async handleReprintSale(sale: Sale): Promise<void> {
      setSaleToReprint(await serviceRegistry.sales.populateSaleItems(sale));
    },
  };
}

export type SalesManager = ReturnType<typeof useSalesManager>;
