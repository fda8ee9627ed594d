import { expect, test } from "vitest";
import { testCustomer, testSale } from "../../../testing/records";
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
