import type { LocalDatabase } from "#core/db/localDatabase";
import type { Customer, CustomerPayment } from "#core/db/records/customer";
import type { Sale } from "#core/db/records/sale";
import { testCustomer, testSale, testStoreId } from "../records";

/** What the store's record needs so that `currentVoidCode(codeOfElena.voidCodeSecret)` lets somebody owe more. */
export const codeOfElena = {
  voidCodeSecret: "0123456789abcdef0123456789abcdef01234567",
  voidCodeIssuedBy: "boss",
  voidCodeIssuedByName: "Elena Rojas",
};

const dayLength = 86_400_000;

/**
 * Who owes the bakery: a grocer for 24 days, though he has paid a part, a neighbour since yesterday, and an old customer
 * without a phone who brought S/ 60 from the paper notebook. A café has paid ahead.
 */
export async function addDebts(db: LocalDatabase): Promise<void> {
  const at = (daysAgo: number) => new Date(Date.now() - daysAgo * dayLength).toISOString();
  const known = { creditLimit: 200, creditOpeningBalance: 0, creditOpeningAt: at(90) };
  const grocer = testCustomer({
    ...known,
    id: "grocer",
    name: "BODEGA DOÑA CARMEN",
    customerType: "WHOLESALE",
    documentNumber: "20512345671",
    phone: "987 111 222",
    creditLimit: 500,
    currentBalance: 180,
    notes: "Paga los sábados",
  });
  const neighbour = testCustomer({
    ...known,
    id: "neighbour",
    name: "Lucía Ramos",
    documentNumber: "45871236",
    phone: "+51 987 333 444",
    currentBalance: 12.5,
  });
  const old = testCustomer({
    ...known,
    id: "old",
    name: "Teodoro Huamán",
    currentBalance: 60,
    creditOpeningBalance: 60,
    creditOpeningAt: at(10),
  });
  const cafe = testCustomer({ ...known, id: "cafe", name: "Café Barranco", phone: "987555666" });

  const taken = ({ id, name }: Customer, amount: number, daysAgo: number, fields?: Partial<Sale>) =>
    testSale({
      id: `${id}-${daysAgo}`,
      customerId: id,
      customerBusinessName: name,
      documentType: "NOTA_VENTA",
      series: "NV01",
      correlative: 100 - daysAgo,
      totalAmount: amount,
      paymentMethod: "CREDIT",
      payments: [{ id: "credit", method: "CREDIT", amount }],
      createdAt: at(daysAgo),
      ...fields,
    });
  const paid = (
    { id, name }: Customer,
    amount: number,
    daysAgo: number,
    paymentMethod: CustomerPayment["paymentMethod"],
  ): CustomerPayment => ({
    id: `${id}-paid-${daysAgo}`,
    tenantId: testStoreId,
    customerId: id,
    customerName: name,
    amount,
    paymentMethod,
    shiftId: null,
    cashierId: "user-1",
    cashierName: "Rosa Quispe",
    createdAt: at(daysAgo),
  });
  await db.customers.bulkAdd([grocer, neighbour, old, cafe]);
  await db.sales.bulkAdd([
    taken(grocer, 140, 24),
    taken(grocer, 80, 9),
    taken(grocer, 35, 8, { status: "CANCELLED" }),
    taken(neighbour, 12.5, 1),
    taken(cafe, 20, 5),
  ]);
  await db.customerPayments.bulkAdd([paid(grocer, 40, 3, "YAPE"), paid(cafe, 50, 6, "CARD")]);
}

export const manyCustomers = (count: number): Customer[] =>
  Array.from({ length: count }, (_, index) =>
    testCustomer({
      id: `regular-${index}`,
      name: `Vecino ${String(index).padStart(4, "0")}`,
      documentNumber: String(40_000_000 + index),
      phone: String(900_000_000 + index),
      creditLimit: 200,
      creditOpeningBalance: 0,
    }),
  );

/** Every third sale is one of theirs, and every ninth they take on credit. */
export function soldTo(customers: readonly Customer[], sales: readonly Sale[]): Sale[] {
  return sales.map((sale, index) => {
    const customer = customers[Math.floor(index / 3) % customers.length];
    if (!customer || index % 3 > 0) return sale;
    const named = { ...sale, customerId: customer.id, customerBusinessName: customer.name };
    if (index % 9 > 0) return named;
    const payments = [{ id: "credit", method: "CREDIT", amount: sale.totalAmount } as const];
    return { ...named, documentType: "NOTA_VENTA", paymentMethod: "CREDIT", payments };
  });
}
