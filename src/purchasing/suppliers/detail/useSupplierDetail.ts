/*
 * Gathers what the detail dialog shows about one supplier across the stores of the business. The
 * hook starts readDetail when the dialog mounts or the supplier id changes, and exposes either the
 * result or a failure flag. readDetail collects receipts store by store and orders once for the
 * business, keeps those of the supplier, and leaves the figures to the price and delivery rules.
 */
import { useEffect, useState } from "react";
import { chainRootId, chainStoreIds } from "#admin/stores/storeScopeRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import type { TenantId } from "#core/db/records/ids";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import type { Supplier } from "#core/db/records/supplier";
import { mapInTurns } from "#core/inTurns";
import { type DeliveryRate, onTimeDeliveryRate } from "#purchasing/orders/deliveryRules";
import {
  isReceiptFromSupplier,
  type PriceHistory,
  supplierPriceHistory,
} from "./supplierPriceRules";

export interface SupplierDetail {
  readonly history: readonly PriceHistory[];
  /** Receipts, also those that brought nothing of the history. */
  readonly purchases: number;
  readonly deliveries: DeliveryRate;
  readonly orders: number;
  /** Receipts on which something came dearer. */
  readonly higherInvoices: number;
}

/** How a supplier delivers and what it charges, in all stores of the business: read when the detail opens. */
export function useSupplierDetail(supplier: Supplier) {
  const { storeId, stores } = useSession();
  const [detail, setDetail] = useState<SupplierDetail | null>(null);
  const [hasFailed, setHasFailed] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: read once for the supplier that was opened
  useEffect(() => {
    // Each run of the effect has its own flag. The cleanup clears it, so an answer that arrives
    // after closing, or for a previous supplier, no longer sets state; an error is still logged.
    let isOpen = true;
    const businessId = chainRootId(storeId, stores);
    readDetail(supplier, businessId, chainStoreIds(storeId, stores)).then(
      (found) => isOpen && setDetail(found),
      (error: unknown) => {
        console.error("[proveedores]", error);
        if (isOpen) setHasFailed(true);
      },
    );
    return () => {
      isOpen = false;
    };
  }, [supplier.id]);

  return { detail, hasFailed };
}

async function readDetail(
  supplier: Supplier,
  businessId: TenantId,
  storeIds: readonly TenantId[],
): Promise<SupplierDetail> {
  const { inventory, purchaseOrders } = serviceRegistry;
  // The stores are read in parallel, and one that fails makes the whole detail fail rather than
  // show partial figures.
  const receipts = await Promise.all(storeIds.map((id) => inventory.getPurchaseReceipts(id)));
  // Each receipt maps to a list of one or none, and flat() below drops the empty ones. The
  // receipts stay grouped by store, which does no harm because supplierPriceHistory sorts them by
  // time itself.
  const matches = await mapInTurns(receipts.flat(), (receipt): PurchaseReceipt[] =>
    isReceiptFromSupplier(receipt, supplier) ? [receipt] : [],
  );
  const ofSupplier = matches.flat();
  const ordered = await purchaseOrders.list(businessId);
  // Orders are matched by id alone, without the fallback to name and RUC that receipts get.
  const orders = ordered.filter(({ supplierId }) => supplierId === supplier.id);
  return {
    history: supplierPriceHistory(ofSupplier),
    purchases: ofSupplier.length,
    deliveries: onTimeDeliveryRate(orders),
    orders: orders.length,
    higherInvoices: ofSupplier.filter(({ priceAlerts }) => priceAlerts?.length).length,
  };
}
