/*
 * Finds the repair orders behind a list of sales and reads what their lines cost, either once as a
 * promise or as React state that follows the sales. Both ways share readCosts, which answers a
 * failed read with an empty map, so the reports still appear without these costs.
 */
import { useEffect, useMemo, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { centsToSoles } from "#core/db/money/cents";
import type { TenantId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { lineUnitCostCents } from "#serviceOrders/lines/partCostRules";
import type { ServiceCosts } from "./lineCostRules";

/** What the lines of these repair orders cost the shop. Who can't read them counts without their costs. */
async function readCosts(storeId: TenantId, orderIds: readonly string[]): Promise<ServiceCosts> {
  if (orderIds.length === 0) return new Map();
  try {
    const scope = { tenantId: storeId, storeId };
    const lines = await serviceRegistry.serviceOrders.listLines(scope, orderIds);
    // Keyed by the id of the order line, not of the order.
    return new Map(lines.map((line) => [line.id, centsToSoles(lineUnitCostCents(line))]));
  } catch (error) {
    console.error("Error leyendo los costos del servicio técnico:", error);
    return new Map();
  }
}

/**
 * Without duplicates and sorted, so the same repairs give the same key in whatever order the sales
 * come.
 */
const ordersOf = (sales: readonly Sale[]): string[] =>
  [...new Set(sales.flatMap(({ serviceOrderId }) => serviceOrderId ?? []))].sort();

export const readServiceLineCosts = (storeId: TenantId, sales: readonly Sale[]) =>
  readCosts(storeId, ordersOf(sales));

/** Read again when another repair is among the sales. */
export function useServiceLineCosts(storeId: TenantId, sales: readonly Sale[]): ServiceCosts {
  const [costs, setCosts] = useState<ServiceCosts>(new Map());
  // A string compares by value, so a new sales array with the same repairs does not start another
  // read.
  const key = useMemo(() => ordersOf(sales).join(","), [sales]);

  useEffect(() => {
    let isAsked = true;
    // An empty key needs its own case, because splitting it would give one empty id instead of
    // none.
    void readCosts(storeId, key ? key.split(",") : []).then((found) => {
      if (isAsked) setCosts(found);
    });
    return () => {
      // An answer that arrives after the store or the repairs changed, or after unmounting, is
      // dropped and can't overwrite the newer one.
      isAsked = false;
    };
  }, [storeId, key]);

  return costs;
}
