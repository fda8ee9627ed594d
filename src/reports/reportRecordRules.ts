import { isWithin, type TimeSpan } from "#core/calendar";
import { multiplyRounded, subtractRounded } from "#core/db/money/numbers";
import type { Sale } from "#core/db/records/sale";
import type { StockAdjustment } from "#core/db/records/stock";
import type { StoreTransfer } from "#core/db/records/transfer";

/** What was cancelled counts in no report. */
export const salesThatCount = (sales: readonly Sale[], span: TimeSpan): Sale[] =>
  sales.filter(({ status, createdAt }) => status !== "CANCELLED" && isWithin(createdAt, span));

/** Every stock adjustment counts as waste, except what a count found too much. */
export const lossesWithin = (
  adjustments: readonly StockAdjustment[],
  span: TimeSpan,
): StockAdjustment[] =>
  adjustments.filter(({ isSurplus, createdAt }) => !isSurplus && isWithin(createdAt, span));

/** What a store sent to another one, and never arrived there: it was still the sender's. */
export const lossesOnTheWay = (sent: readonly StoreTransfer[]): StockAdjustment[] =>
  sent.flatMap(({ id, originStoreId, transferNumber, receivedAt, receivedByUserName, items }) =>
    items.flatMap((item) => {
      const quantity = subtractRounded(item.quantitySent, item.quantityReceived, 3);
      if (!receivedAt || quantity <= 0) return [];
      return {
        id: `${id} ${item.productId}`,
        tenantId: originStoreId,
        itemType: "PRODUCT",
        itemId: item.productId,
        itemName: item.productName,
        quantity,
        unit: item.unit,
        reason: "MERMA_DESPACHO",
        costImpact: multiplyRounded(quantity, item.costPrice, 2),
        notes: transferNumber,
        authorizedBy: receivedByUserName ?? "",
        createdAt: receivedAt,
      };
    }),
  );
