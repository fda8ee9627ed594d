import { expect, test } from "vitest";
import { testCustomer, testSale } from "../../../testing/records";
import { customersExport } from "./customersExport";
import { customerPurchaseStats } from "./purchaseRules";

test("counts what each customer kept, in the order of the names", () => {
  const maria = testCustomer({ id: "maria", name: "María" });
  const angel = testCustomer({ id: "angel", name: "Ángel" });
  const sale = (id: string, totalAmount: number, day: string, status = "COMPLETED" as const) =>
    testSale({ id, customerId: "maria", totalAmount, createdAt: `${day}T13:00:00.000Z`, status });
  const sales = [
    sale("a", 0.1, "2026-07-03"),
    sale("b", 0.2, "2026-07-05"),
    { ...sale("c", 50, "2026-07-09"), status: "CANCELLED" as const },
    testSale({ id: "d" }),
  ];
  expect(customerPurchaseStats([maria, angel], sales)).toEqual([
    { customer: angel, purchases: 0, purchased: 0, lastPurchaseAt: null },
    { customer: maria, purchases: 2, purchased: 30, lastPurchaseAt: "2026-07-05T13:00:00.000Z" },
  ]);
});

test("two customers of one name have a bar each", () => {
  const customers = ["1", "2"].map((id) =>
    testCustomer({ id, name: "María", phone: `91111110${id}` }),
  );
  const sales = customers.map(({ id }) => testSale({ id: `sale-${id}`, customerId: id }));
  const [mostBuying] = customersExport.charts ?? [];
  const rows = customerPurchaseStats(customers, sales);
  const context = {
    period: { kind: "YEAR", year: 2026 } as const,
    months: [],
    groups: [],
    now: new Date(),
  };
  expect(mostBuying?.build(rows, "bar", context).categories).toEqual([
    "María · 911111101",
    "María · 911111102",
  ]);
});
