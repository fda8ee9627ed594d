import { toDenominationCount } from "#cash/denominationData";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { CashMovement } from "#core/db/records/cashShift";
import type { Sale } from "#core/db/records/sale";
import type { StockAdjustment } from "#core/db/records/stock";
import { testSale, testShift, testStoreId } from "../records";

/**
 * Last night everything went wrong at Rosa's till: her fund didn't match, she took yesterday's sale back right before
 * the close, turned cash into card, took money out on her own word, and closed short: of S/ 12.40, 5 dollars, and a card payment.
 */
export async function addAuditedEvening(db: LocalDatabase): Promise<void> {
  const at = (hoursAgo: number) => new Date(Date.now() - hoursAgo * 3_600_000).toISOString();
  const evening = { shiftId: "evening", createdAt: at(3), isOfflineSynced: true } as const;
  const card = { id: "card", method: "CARD", amount: 20 } as const;
  const sold = (fields: Partial<Sale>) => testSale({ ...evening, ...fields });
  const cashOf = (amount: number) => [{ id: "cash", method: "CASH", amount }] as const;
  const yesterdays = sold({
    id: "yesterday's",
    correlative: 900,
    shiftId: "yesterday",
    createdAt: at(26),
    totalAmount: 15,
    payments: cashOf(15),
    status: "CANCELLED",
    cancelledAt: at(1.2),
    refundShiftId: "evening",
  });
  await db.sales.bulkAdd([
    yesterdays,
    sold({ id: "cake", correlative: 901, totalAmount: 60, payments: cashOf(60) }),
    sold({
      id: "changed",
      correlative: 902,
      totalAmount: 20,
      paymentMethod: "CARD",
      payments: [card],
    }),
    sold({
      id: "rejected",
      correlative: 903,
      documentType: "FACTURA",
      series: "F001",
      sunatStatus: "RECHAZADO",
    }),
  ]);
  await db.saleCancellations.add({
    id: "void",
    saleId: yesterdays.id,
    tenantId: testStoreId,
    shiftId: "yesterday",
    cashierId: "user-1",
    cashierName: "Rosa Quispe",
    reason: "El cliente se equivocó de producto",
    refundAmount: 15,
    paymentMethod: "CASH",
    cancelledAt: at(1.2),
    authorizedByUserId: "boss",
    authorizedByName: "Elena Rojas",
  });
  await db.paymentMethodChanges.add({
    id: "change",
    saleId: "changed",
    tenantId: testStoreId,
    shiftId: "evening",
    cashierId: "user-1",
    cashierName: "Rosa Quispe",
    previousMethod: "CASH",
    newMethod: "CARD",
    amount: 20,
    reason: "Pagó con tarjeta",
    changedAt: at(2),
    authorizedByName: "Elena Rojas",
  });
  const moved = (fields: Partial<CashMovement>): CashMovement => ({
    id: "withdrawal",
    tenantId: testStoreId,
    shiftId: "evening",
    cashierId: "user-1",
    cashierName: "Rosa Quispe",
    type: "OUT",
    amount: 30,
    reason: "GASTO_MENOR",
    notes: "Movilidad",
    authorizedBy: "Rosa Quispe",
    createdAt: at(2.5),
    ...fields,
  });
  await db.cashMovements.bulkAdd([
    moved({ cashierId: "user-2", cashierName: "Luis Rojas", authorizedBy: "Luis Rojas" }),
    moved({
      id: "safe",
      shiftId: "GENERAL",
      amount: 20,
      reason: "RETIRO_SEGURIDAD",
      notes: "A la caja fuerte",
      authorizedBy: "Elena Rojas",
      createdAt: at(9.5),
    }),
  ]);
  await db.cashShifts.bulkAdd([
    testShift({
      id: "evening",
      terminalId: "till-2",
      terminalName: "Caja 2",
      status: "CLOSED",
      openedAt: at(9),
      closedAt: at(1),
      initialCash: 115,
      initialCashUSD: 25,
      openingExpectedCash: 118.5,
      openingDifference: -3.5,
      openingDifferenceReason: "ERROR_CONTEO_ANTERIOR",
      openingDifferenceNotes: "Faltaban monedas",
      openingAuthorizedBy: "Elena Rojas",
      openingDenominations: toDenominationCount({ b50: 2, s5: 3 }),
      cashSales: 54,
      cardSales: 20,
      totalSales: 74,
      salesCount: 3,
      cashWithdrawals: 30,
      expectedCash: 139,
      expectedCashUSD: 25,
      actualCash: 126.6,
      actualCashUSD: 20,
      difference: -12.4,
      differenceUSD: -5,
      actualYape: 0,
      yapeDifference: 0,
      actualCard: 15,
      cardDifference: -5,
      denominations: toDenominationCount({ b100: 1, b20: 1, s5: 1, s1: 1, c50: 1, c10: 1 }),
      notes: "No sé qué pasó con el vuelto",
    }),
    testShift({
      id: "south",
      tenantId: "branch",
      cashierId: "user-3",
      cashierName: "Carmen Huamán",
      openedAt: at(4),
      cashSales: 48.5,
      totalSales: 48.5,
      salesCount: 6,
      expectedCash: 148.5,
    }),
  ]);

  const thrownAway: StockAdjustment = {
    id: "broken",
    tenantId: testStoreId,
    itemType: "PRODUCT",
    itemId: "product-00003",
    itemName: "Torta de chocolate",
    quantity: 1,
    unit: "UND",
    reason: "ROTURA_DETERIORO",
    costImpact: 28,
    notes: "Se cayó de la vitrina",
    authorizedBy: "Luis Rojas",
    createdAt: at(5),
  };
  await db.stockAdjustments.bulkAdd([
    thrownAway,
    {
      ...thrownAway,
      id: "found",
      itemName: "Leche evaporada",
      quantity: 3,
      reason: "MERMA_DESCONOCIDA",
      costImpact: 9.9,
      notes: "Toma INV-2026-001",
      isSurplus: true,
      createdAt: at(6),
    },
  ]);
  const counted = { category: "Panes", unit: "UND", costPrice: 3.3 } as const;
  await db.physicalInventorySessions.add({
    id: "count",
    tenantId: testStoreId,
    storeId: testStoreId,
    storeName: "Tienda Centro",
    sessionNumber: "INV-2026-001",
    conductedByUserId: "boss",
    conductedByUserName: "Elena Rojas",
    items: [
      {
        ...counted,
        productId: "product-00008",
        productName: "Leche evaporada",
        systemStock: 33,
        physicalCount: 36,
        difference: 3,
        discrepancyCost: 9.9,
      },
      {
        ...counted,
        productId: "product-00010",
        productName: "Croissant",
        systemStock: 20,
        physicalCount: 16,
        difference: -4,
        discrepancyCost: -13.2,
        reason: "Robo o hurto",
      },
      {
        ...counted,
        productId: "product-00001",
        productName: "Ciabatta",
        systemStock: 42,
        physicalCount: 42,
        difference: 0,
        discrepancyCost: 0,
      },
    ],
    totalDiscrepancyUnits: -1,
    totalDiscrepancyCost: -3.3,
    status: "FINALIZADO",
    createdAt: at(6),
    completedAt: at(6),
  });
  await db.purchaseReceipts.add({
    id: "flour",
    tenantId: testStoreId,
    supplierName: "Molinos del Sur SAC",
    supplierRuc: "20512345671",
    invoiceNumber: "F001-004512",
    items: [
      {
        itemType: "PRODUCT",
        productId: "product-00008",
        productName: "Leche evaporada",
        quantity: 48,
        unitPrice: 3.3,
        subtotal: 158.4,
        unitOfMeasure: "UND",
      },
    ],
    totalAmount: 158.4,
    receivedBy: "Luis Rojas",
    createdAt: at(7),
  });
}
