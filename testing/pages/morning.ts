import type { ShiftId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { testSale, testSaleItem } from "../records";

const paid = (method: "CASH" | "YAPE" | "CARD", amount: number) => ({
  id: method,
  method,
  amount,
});

const sold: readonly Partial<Sale>[] = [
  { totalAmount: 18.5, payments: [paid("CASH", 20)], changePEN: 1.5 },
  { totalAmount: 45.1, paymentMethod: "YAPE", payments: [paid("YAPE", 45.1)] },
  {
    totalAmount: 318.6,
    documentType: "FACTURA",
    series: "F001",
    paymentMethod: "CARD",
    payments: [paid("CARD", 318.6)],
    customerBusinessName: "Comercial Andina SAC",
    customerDocumentNumber: "20512345678",
  },
  { totalAmount: 27.8, paymentMethod: "MIXED", payments: [paid("CASH", 10), paid("YAPE", 17.8)] },
  { totalAmount: 9, status: "CANCELLED" },
  { totalAmount: 37.5, currency: "USD", exchangeRate: 3.75, payments: [paid("CASH", 10)] },
];

/** What a shift sold in a morning: for cash with change, Yape, card, both, dollars, and one that was voided. */
export const salesOfMorning = (shiftId: ShiftId): Sale[] =>
  sold.map((fields, index) =>
    testSale({
      id: `${shiftId}-${index}`,
      shiftId,
      correlative: 478 + index,
      createdAt: new Date(Date.now() + index * 60_000).toISOString(),
      items: [
        testSaleItem(),
        testSaleItem({ id: "b", quantity: 6, productName: "Pan francés" }),
        ...(index === 2 ? [testSaleItem({ id: "c", productName: "Torta de chocolate x12" })] : []),
      ],
      ...fields,
    }),
  );
