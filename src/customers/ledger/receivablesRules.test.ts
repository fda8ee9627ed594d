import { expect, test } from "vitest";
import { debtReminderLink } from "./debtReminder";
import { type DebtStatus, debtStatus, summarizeReceivables } from "./receivablesRules";

const now = "2026-07-17T05:10:00.000Z"; // ten past midnight in Lima

test.each<[string, number, string | null, DebtStatus]>([
  ["15 days old", 20, "2026-07-02T13:00:00.000Z", "AL_DIA"],
  ["16 days old, taken just before midnight", 20, "2026-07-02T04:30:00.000Z", "ATRASADO"],
  ["paid", 0, null, "SIN_DEUDA"],
])("a debt that is %s", (_case, balance, oldestOpenDate, expected) => {
  expect(debtStatus({ balance, oldestOpenDate }, 15, now)).toBe(expected);
});

test("who has owed the longest comes first, and who owes nothing not at all", () => {
  const entry = (id: string, balance: number, day: string | null) => ({
    id,
    name: id.toUpperCase(),
    ledger: { balance, oldestOpenDate: day && `${day}T13:00:00.000Z` },
  });
  const receivables = summarizeReceivables(
    [
      entry("a", 10.1, "2026-07-16"),
      entry("b", 0, null),
      entry("c", 20.2, "2026-07-16"),
      entry("d", 5, "2026-06-23"),
    ],
    15,
    now,
  );
  expect(receivables).toMatchObject({ totalReceivable: 35.3, debtorsCount: 3, overdueCount: 1 });
  expect(receivables.debtors.map(({ customerId, days }) => [customerId, days])).toEqual([
    ["d", 24],
    ["c", 1],
    ["a", 1],
  ]);
});

const debt = { balance: 1234.5, oldestOpenDate: "2026-07-02T03:00:00.000Z" };

test.each([
  [{ name: "María Flores" }, " Panadería San Martín ", "María", "Panadería San Martín"],
  [{ name: "María Flores", documentNumber: "44556677" }, "", "María", "tu tienda"],
  [{ name: "Bodega Flores", documentNumber: "10445566771" }, "", "Bodega Flores", "tu tienda"],
  [{ name: "  " }, "", "cliente", "tu tienda"],
])("a reminder to %j", (named, businessName, greeted, signed) => {
  const customer = { ...named, phone: "+51 987 654 321" };
  const link = new URL(debtReminderLink({ customer, businessName, ledger: debt }) ?? "");
  expect(link.pathname).toBe("/51987654321");
  expect(link.searchParams.get("text")).toBe(
    `Hola ${greeted}, te saluda ${signed}. Tienes un saldo pendiente de S/ 1234.50 desde el 01/07/2026. Puedes acercarte a pagar cuando gustes. Gracias.`,
  );
});

test.each([
  ["a landline", "014567890", debt],
  ["no phone", "", debt],
  ["no debt", "987654321", { balance: 0, oldestOpenDate: null }],
])("nobody is reminded with %s", (_case, phone, ledger) => {
  expect(
    debtReminderLink({ customer: { name: "Ana", phone }, businessName: "", ledger }),
  ).toBeNull();
});
