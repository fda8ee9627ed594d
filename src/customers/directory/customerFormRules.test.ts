import { expect, test } from "vitest";
import { testCustomer } from "../../../testing/records";
import {
  type CustomerForm,
  customerChanges,
  customerFormOf,
  newCustomer,
  validateCustomerForm,
} from "./customerFormRules";

const maria = testCustomer({
  phone: "987 654 321",
  documentNumber: "45678912",
  creditLimit: 150,
  currentBalance: 35.5,
  notes: "Paga los sábados",
});
const form = customerFormOf(maria);

test.each<[Partial<CustomerForm>, object]>([
  [{}, {}],
  [{ name: " María Flores " }, {}],
  [{ phone: " " }, { phone: undefined }],
  [{ creditLimit: " 150,5 " }, { creditLimit: 150.5 }],
  [{ creditLimit: "150" }, {}],
  [
    { customerType: "WHOLESALE", documentKind: "RUC", documentNumber: "20512345671" },
    { customerType: "WHOLESALE", documentNumber: "20512345671" },
  ],
])("a form in which %j was typed changes %j", (typed, changes) => {
  expect(customerChanges(form, { ...form, ...typed })).toStrictEqual(changes);
});

test.each<[Partial<CustomerForm>, keyof CustomerForm | undefined]>([
  [{ name: " " }, "name"],
  [{ documentNumber: "" }, undefined],
  [{ documentNumber: "12345678", documentKind: "RUC" }, "documentNumber"],
  [{ documentNumber: "20512345671", documentKind: "RUC" }, undefined],
  [{ documentNumber: "20512345678", documentKind: "RUC" }, "documentNumber"],
  [{ documentNumber: "A1234567" }, "documentNumber"],
  [{ documentNumber: "A1234567", documentKind: "OTRO" }, undefined],
  [{ creditLimit: "0" }, undefined],
  [{ creditLimit: "12.345" }, "creditLimit"],
  [{ creditLimit: "-5" }, "creditLimit"],
  [{ creditLimit: "" }, "creditLimit"],
])("of %j the form refuses %s", (typed, refused) => {
  const errors = validateCustomerForm(form, { ...form, ...typed });
  expect(Object.keys(errors)).toEqual(refused ? [refused] : []);
});

test("a customer whose RUC was typed wrong before can get another phone", () => {
  const opened = customerFormOf({ ...maria, documentNumber: "20512345678" });
  expect(validateCustomerForm(opened, { ...opened, phone: "912345678" })).toEqual({});
});

test("a new customer owes nothing, and has no empty fields", () => {
  const facts = { id: "new", tenantId: "tenant-1", now: "2026-07-01T13:00:00.000Z" };
  const typed = { ...customerFormOf(undefined), name: " Ana Torres ", phone: "987654321" };
  expect(newCustomer(typed, facts)).toStrictEqual({
    id: "new",
    tenantId: "tenant-1",
    name: "Ana Torres",
    customerType: "RETAIL",
    phone: "987654321",
    creditLimit: 0,
    currentBalance: 0,
    createdAt: facts.now,
    updatedAt: facts.now,
  });
  expect(() => newCustomer(typed, { ...facts, tenantId: "" })).toThrow("Identificador de empresa");
});
