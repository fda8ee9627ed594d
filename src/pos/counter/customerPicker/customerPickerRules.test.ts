import { expect, test } from "vitest";
import { testCustomer } from "../../../../testing/records";
import {
  customerDetails,
  documentDigits,
  isCompany,
  quickCustomer,
  searchedCustomer,
} from "./customerPickerRules";

const maria = testCustomer({ id: "maria", documentNumber: "45678912", phone: "987205321" });
const company = testCustomer({ id: "company", name: "EL SOL", documentNumber: "20512345678" });
const shop = testCustomer({ id: "shop", name: "Café 205", customerType: "WHOLESALE" });

test("says how to recognise a customer", () => {
  expect([maria, company, shop].map(customerDetails)).toEqual([
    "DNI: 45678912 · Tel: 987205321",
    "RUC: 20512345678",
    "DNI: Sin número",
  ]);
  expect([maria, company, shop].map(isCompany)).toEqual([false, true, true]);
  expect(documentDigits("20-512 345 678 9")).toBe("20512345678");
});

test.each([
  [" 4567 8913", "", "45678913"],
  ["20-512345671", "", "20512345671"],
  ["Ana 2 ", "Ana 2", ""],
  ["987654321", "", ""], // a phone
])("whoever was looked for as %j needn't be typed again", (search, name, documentNumber) => {
  expect(searchedCustomer(search)).toEqual({ name, documentNumber });
});

test("who has a RUC is registered as a business, and nobody without a store", () => {
  const facts = { id: "new", tenantId: "tenant-1", now: "2026-07-01T13:00:00.000Z" };
  expect(quickCustomer({ ...facts, name: " Ana ", documentNumber: "" })).toEqual({
    id: "new",
    tenantId: "tenant-1",
    name: "Ana",
    customerType: "RETAIL",
    creditLimit: 0,
    currentBalance: 0,
    createdAt: facts.now,
    updatedAt: facts.now,
  });
  expect(quickCustomer({ ...facts, name: "Sol", documentNumber: "20512345671" })).toMatchObject({
    customerType: "WHOLESALE",
    documentNumber: "20512345671",
  });
  expect(() => quickCustomer({ ...facts, tenantId: " ", name: "Ana", documentNumber: "" })).toThrow(
    "no hay una tienda activa",
  );
});

test.each([
  ["10", "El DNI debe tener 8 digitos."],
  ["987654321", "El RUC debe tener 11 digitos."],
  ["20512345678", "RUC invalido: el digito verificador no corresponde."],
])(
  "nobody is registered with a number that his receipts can't name: %s",
  (documentNumber, problem) => {
    const facts = { id: "new", tenantId: "tenant-1", now: "2026-07-01T13:00:00.000Z", name: "Ana" };
    expect(() => quickCustomer({ ...facts, documentNumber })).toThrow(problem);
  },
);
