/*
 * Runs the intake rules as plain functions, with no form on screen. The step cases overlay a few
 * fields on the initial form and expect either the message for the first gap or no error. Later
 * cases follow the customer search, the guess that turns a failed search into a new customer, and
 * the order input built from a finished form. One pair of known customers serves both the step
 * cases and an order case.
 */
import { expect, test } from "vitest";
import { testCustomer, testStoreId } from "../../../testing/records";
import { parseWarrantyDays } from "../orders/orderFormRules";
import {
  checkIntakeStep,
  type IntakeForm,
  initialIntakeForm,
  intakeOrderInput,
  newCustomerFrom,
  searchIntakeCustomers,
} from "./intakeFormRules";

/**
 * A technician is already named here, so a step 2 case meets that message only when it blanks the
 * name itself.
 */
const typed = (fields: Partial<IntakeForm>): IntakeForm => ({
  ...initialIntakeForm("Luis"),
  ...fields,
});
const maria = { isNewCustomer: true, name: "María", phone: "+51 987 654 321" };
/**
 * José has María's number under another name. That María still gets through step 0 shows that a
 * shared phone alone makes nobody a known customer.
 */
const known = [
  testCustomer({ name: "Milena Torres", phone: "900 000 622" }),
  testCustomer({ id: "brother", name: "José", phone: "987654321" }),
];

// Each row holds the message, the step index and the fields laid over the initial form. A string
// given to toThrow needs to be only part of the message, so the row for Milena leaves out the
// advice that follows.
test.each<[string, number, Partial<IntakeForm>]>([
  ["Busca un cliente o registra uno nuevo", 0, { name: "María", phone: "987654321" }],
  ["Escribe el nombre del cliente", 0, { ...maria, name: " " }],
  ["Escribe un celular válido de 9 dígitos", 0, { ...maria, phone: "9876543" }],
  ["Milena Torres ya es tu cliente", 0, { ...maria, name: "milena torres", phone: "900000622" }],
  ["Escribe la falla que cuenta el cliente", 2, {}],
  ["Escribe el nombre del técnico", 2, { reportedFault: "Rota", technicianName: "" }],
  [
    "Los días de garantía van de 0 a 3650, sin decimales",
    2,
    { reportedFault: "Rota", warrantyDays: "1.5" },
  ],
])("says: %s", (problem, step, fields) => {
  expect(() => checkIntakeStep(step, typed(fields), known)).toThrow(problem);
});

// There is no expect here: a step that throws fails the test. The spaces around 90 show that typed
// days needn't be trimmed.
test("a step that is complete lets on", () => {
  const form = typed({ ...maria, reportedFault: "Rota", warrantyDays: " 90 " });
  for (const step of [0, 1, 2]) checkIntakeStep(step, form, known);
});

// Blank and zero stay apart: nothing typed gives undefined, while "0" is a real answer of no days.
test.each([
  ["", undefined],
  ["0", 0],
  ["3650", 3650],
])("reads %j days of warranty as %s", (text, days) => {
  expect(parseWarrantyDays(text)).toBe(days);
});

test.each(["3651", "-1", "tres", "1,000"])("%s are no days of warranty", (text) => {
  expect(() => parseWarrantyDays(text)).toThrow();
});

// The customer of the other store comes first in the list, so the cut to six has to follow the
// store filter, or he could take up a place.
test("finds at most six customers of this store, without minding accents", () => {
  const cafes = Array.from({ length: 8 }, (_, index) =>
    testCustomer({ id: `cafe-${index}`, name: `CAFÉ ${index}` }),
  );
  const others = [testCustomer({ id: "far", name: "Café lejos", tenantId: "other" })];
  expect(searchIntakeCustomers([...others, ...cafes], testStoreId, "cafe")).toEqual(
    cafes.slice(0, 6),
  );
  expect(searchIntakeCustomers(cafes, testStoreId, " ")).toEqual([]);
});

// Hugo shares the country code and the 987 with Carla, so only the digits after them tell the two
// apart.
test.each(["987222111", "+51 987 222 111", "222 1"])("finds a phone by %s", (query) => {
  const carla = testCustomer({ name: "Carla", phone: "987 222 111" });
  const hugo = testCustomer({ id: "hugo", name: "Hugo", phone: "+51 987 333 444" });
  expect(searchIntakeCustomers([hugo, carla], testStoreId, query)).toEqual([carla]);
});

// One letter is enough to make it a name, even with a digit beside it, as in "Ana 2".
test("what was searched for in vain is the new customer's phone, or his name", () => {
  expect(newCustomerFrom(" +51 987 654 321")).toMatchObject({ name: "", phone: "+51 987 654 321" });
  expect(newCustomerFrom("Ana 2")).toMatchObject({ name: "Ana 2", phone: "" });
});

const facts = {
  id: "repair-1",
  storeId: testStoreId,
  customerId: "c-1",
  receivedBy: "user-1",
  deviceId: "till-1",
  now: "2026-07-01T15:00:00.000Z",
};

// The phone loses its country code and spaces on the way into the record. A picked customer yields
// no new record at all.
test("a new customer may owe nothing yet, and has a clean phone", () => {
  expect(intakeOrderInput(typed(maria), facts).newCustomer).toMatchObject({
    id: "c-1",
    name: "María",
    phone: "987654321",
    creditLimit: 0,
  });
  const [milena = null] = known;
  expect(intakeOrderInput(typed({ customer: milena }), facts).newCustomer).toBeUndefined();
});

// The note counts only while "OTRO" is among the accessories; with "FUNDA" alone it is dropped,
// though the form still holds it.
test("what the other accessory was is forgotten with it", () => {
  const form = typed({ accessories: ["FUNDA"], accessoriesNote: "Caja" });
  expect(intakeOrderInput(form, facts).accessoriesNote).toBeUndefined();
  const withOther = typed({ accessories: ["OTRO"], accessoriesNote: "Caja" });
  expect(intakeOrderInput(withOther, facts).accessoriesNote).toBe("Caja");
});
