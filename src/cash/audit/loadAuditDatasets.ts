import type { Table } from "dexie";
import { storeGroupOf } from "#admin/stores/storeScopeRules";
import { loadBetweenShifts } from "#cash/refundDrawer";
import { withPaidBeside } from "#cash/shiftService";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import type { Tenant } from "#core/db/records/tenant";
import { letScreenAnswer } from "#core/inTurns";
import { documentNumbers, invoiceOf } from "#purchasing/supplierInvoiceRules";
import { lossesOnTheWay } from "#stock/transfers/transferRules";
import { withResponsibleNames } from "#stock/waste/wasteListRules";
import {
  type AuditDatasets,
  lastMadeFirst,
  newestFirst,
  type PurchaseSummary,
} from "./auditDatasetRules";
import { withTrueOpenings } from "./trueOpeningRules";

/** Reads the records of every store of the business. What fails leaves only its own lists empty. */
export async function loadAuditDatasets(
  db: LocalDatabase,
  store: Tenant,
  rootId: TenantId | undefined,
): Promise<AuditDatasets> {
  const tenants = await db.tenants.toArray();
  const group = storeGroupOf(rootId || store.parentTenantId || store.id, tenants);
  const allStores = group.length > 0 ? group : [store];
  const storeIds = new Set([...allStores.map(({ id }) => id), store.id]);
  const ofBusiness = ({ tenantId }: { readonly tenantId: TenantId }) => storeIds.has(tenantId);

  const shifts = await unlessItFails("Error cargando turnos de auditoria:", async () => {
    const stored = await readInPieces(db.cashShifts, 500, (one) => (ofBusiness(one) ? one : []));
    const known = await withPaidBeside(db, stored);
    const shifts = withTrueOpenings(known, await loadBetweenShifts(db));
    return newestFirst(shifts, ({ openedAt }) => openedAt);
  });
  const transfers = await unlessItFails("Error cargando traslados de auditoria:", async () =>
    newestFirst(
      await readInPieces(db.storeTransfers, 200, (transfer) =>
        storeIds.has(transfer.originStoreId) || storeIds.has(transfer.destinationStoreId)
          ? transfer
          : [],
      ),
      ({ sentAt }) => sentAt,
    ),
  );
  const goods = await unlessItFails("Error cargando compras, mermas o terminales:", async () => ({
    purchases: lastMadeFirst(
      await readInPieces(db.purchaseReceipts, 200, (receipt) =>
        ofBusiness(receipt) ? purchaseSummary(receipt) : [],
      ),
    ),
    adjustments: withResponsibleNames(
      lastMadeFirst([
        ...(await readInPieces(db.stockAdjustments, 1000, (adjustment) =>
          ofBusiness(adjustment) ? adjustment : [],
        )),
        ...lossesOnTheWay(transfers ?? []).filter(ofBusiness),
      ]),
      await db.users.toArray(),
    ),
  }));
  return {
    shifts: shifts ?? [],
    transfers: transfers ?? [],
    purchases: goods?.purchases ?? [],
    adjustments: goods?.adjustments ?? [],
    allStores,
    isIncomplete: !shifts || !transfers || !goods,
  };
}

/** With its factura, also where that followed the goods. */
function purchaseSummary(receipt: PurchaseReceipt): PurchaseSummary {
  const { items, priceAlerts: _alerts, ...summary } = receipt;
  const { total, ruc } = invoiceOf(receipt);
  return {
    ...summary,
    invoiceNumber: documentNumbers(receipt),
    ...(ruc && { supplierRuc: ruc }),
    totalAmount: total,
    itemCount: items?.length ?? 0,
  };
}

async function unlessItFails<Part>(
  warning: string,
  read: () => Promise<Part>,
): Promise<Part | null> {
  try {
    return await read();
  } catch (error) {
    console.warn(warning, error);
    return null;
  }
}

/** Some records at a time, so that the screen can answer in between. */
async function readInPieces<Row extends { readonly id: string }, Kept>(
  table: Table<Row, string>,
  pieceLength: number,
  keep: (row: Row) => Kept | readonly Kept[],
): Promise<Kept[]> {
  const kept: Kept[] = [];
  for (let lastId = ""; ; ) {
    const piece = await table.where(":id").above(lastId).limit(pieceLength).toArray();
    kept.push(...piece.flatMap((row) => keep(row)));
    const last = piece.at(-1);
    if (!last || piece.length < pieceLength) return kept;
    lastId = last.id;
    await letScreenAnswer();
  }
}
