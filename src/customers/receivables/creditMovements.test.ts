import { expect, test } from "vitest";
import type { CustomerPayment } from "#core/db/records/customer";
import type { Sale } from "#core/db/records/sale";
import { testCustomer, testSale, testStoreId } from "../../../testing/records";
import { namesToChoose } from "../directory/customerTextRules";
import { creditMovementsOf } from "./creditHistoryRules";
import { creditMovementsExport, creditMovementsRows } from "./creditMovementsExport";

const sale = (correlative: number, day: string, fields: Partial<Sale>): Sale =>
  testSale({
    id: `sale-${correlative}`,
    series: "NV01",
    correlative,
    customerId: "maria",
    customerBusinessName: "María",
    totalAmount: 30,
    paymentMethod: "CREDIT",
    payments: [{ id: "p", method: "CREDIT", amount: 30 }],
    createdAt: `${day}T17:00:00.000Z`,
    ...fields,
  });

const sales = [
  sale(5, "2026-08-01", {}),
  sale(4, "2026-07-20", { status: "CANCELLED" }),
  sale(3, "2026-07-10", {
    paymentMethod: "MIXED",
    payments: [
      { id: "a", method: "CASH", amount: 10.5 },
      { id: "b", method: "CREDIT", amount: 19.5 },
    ],
  }),
  sale(2, "2026-07-05", { paymentMethod: "CASH", payments: [] }),
  sale(1, "2026-07-03", { customerId: "other", tenantId: "other" }),
];
const payment: CustomerPayment = {
  id: "payment-1",
  tenantId: testStoreId,
  customerId: "maria",
  customerName: "María",
  amount: 12,
  paymentMethod: "CARD",
  shiftId: null,
  cashierId: "user-1",
  cashierName: "Rosa Quispe",
  notes: "A cuenta",
  createdAt: "2026-07-15T17:00:00.000Z",
};

test("a customer's history keeps a voided sale, of a mixed one the part on credit, and who took a payment for what", () => {
  const movements = creditMovementsOf(testCustomer({ id: "maria" }), sales, [payment]);
  expect(movements.map(({ label, amount, explanation }) => [label, amount, explanation])).toEqual([
    ["Fiado NV01-000005", 30, undefined],
    ["Fiado NV01-000004", 30, undefined],
    ["Abono en tarjeta", 12, "A cuenta"],
    ["Fiado NV01-000003", 19.5, undefined],
  ]);
  expect(movements.filter(({ isCancelled }) => isCancelled)).toHaveLength(1);
  expect(movements.find(({ isPayment }) => isPayment)?.cashierName).toBe("Rosa Quispe");
});

test("the workbook of a month has what counts in it, of this store alone, and tells namesakes apart", () => {
  const names = namesToChoose([
    testCustomer({ id: "maria", name: "María", phone: "911111101", documentNumber: "40000001" }),
    testCustomer({ id: "other", name: "MARIA", phone: "922222202" }),
  ]);
  const ofOther = { ...payment, id: "payment-2", customerId: "other", createdAt: "2026-07-16" };
  const july = { from: new Date("2026-07-01T05:00:00Z"), to: new Date("2026-08-01T05:00:00Z") };
  const rows = creditMovementsRows(sales, [payment, ofOther], names, testStoreId, july);
  expect(creditMovementsExport.toRows(rows)).toMatchObject([
    {
      ...{ tipo: "Fiado", comprobante: "NV01-000003", fiado: 19.5, abono: null },
      cliente: "María · 911111101 · DNI: 40000001",
    },
    { tipo: "Abono", fiado: null, abono: 12, medio: "Tarjeta", notas: "A cuenta" },
    { cliente: "MARIA · 922222202" },
  ]);
  const month = { ...july, year: 2026, month: 6, name: "JULIO" };
  expect(creditMovementsExport.summary?.row(month, rows)).toEqual({
    mes: "JULIO",
    fiado: 19.5,
    abonado: 24,
    neto: -4.5,
  });
  expect(creditMovementsRows(sales, [payment], names, "", july)).toEqual([]);
});
