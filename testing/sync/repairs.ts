import type { LocalDatabase } from "#core/db/localDatabase";
import type { SaleId, TenantId } from "#core/db/records/ids";
import type { ServiceOrderId, ServiceOrderLine } from "#core/db/records/serviceOrder";
import { CreditService } from "#customers/credit/creditService";
import { CustomerService } from "#customers/customerService";
import { buildSaleItems, buildSaleRecord, type SaleRecordInput } from "#pos/sales/posSaleBuilder";
import { serviceLinesToCart } from "#serviceOrders/charge/serviceCartRules";
import { ServiceOrderService } from "#serviceOrders/serviceOrderService";
import { UnlockKeys } from "#serviceOrders/unlock/unlockKeys";
import { openTestTill } from "../testTill";

interface RepairTill {
  readonly db: LocalDatabase;
  readonly storeId: TenantId;
}

/** What a server answers that has one key for every store. */
export const testUnlockKey = { keyId: "key-1", key: btoa("k".repeat(32)) };

/** The workshop's service at one of its tills. */
export function repairsAt(
  { db }: Pick<RepairTill, "db">,
  slot: number | null = 1,
): ServiceOrderService {
  const { sales } = openTestTill({ db });
  const credit = new CreditService(db, sales);
  const keys = new UnlockKeys(db, async () => testUnlockKey);
  return new ServiceOrderService(db, sales, credit, new CustomerService(db), () => slot, keys);
}

interface RepairCharge {
  readonly orderId: ServiceOrderId;
  readonly lines: readonly ServiceOrderLine[];
  readonly saleId: SaleId;
  readonly keepInShop?: boolean;
}

/** Takes money for these lines by Yape, as the checkout does. */
export async function chargeRepair(till: RepairTill, charge: RepairCharge) {
  const { db, storeId } = till;
  const { orderId, lines, saleId, keepInShop } = charge;
  const now = new Date().toISOString();
  const cart = serviceLinesToCart(lines, await db.products.toArray());
  const input: SaleRecordInput = {
    saleId,
    targetTenantId: storeId,
    shiftId: null,
    cashierId: "user-1",
    cashierName: "Rosa",
    documentType: "NOTA_VENTA",
    series: "N001",
    correlative: 1,
    method: "YAPE",
    now,
  };
  return repairsAt(till).chargeToSale({
    scope: { tenantId: storeId, storeId },
    orderId,
    lineIds: lines.map(({ id }) => id),
    sale: { tenantId: storeId, sale: buildSaleRecord(input, buildSaleItems(saleId, cart)) },
    actor: { actorId: "user-1", now },
    keepInShop,
  });
}
