import { expect, test } from "vitest";
import { testCustomer } from "../../../../testing/records";
import type { CreditCustomerForm } from "../creditSaleRequest";
import { newCreditCustomerFields, validateNewCreditCustomer } from "./newCreditCustomerFields";

const ana: CreditCustomerForm = {
  ...newCreditCustomerFields,
  name: "Ana Torres",
  documentNumber: "45678912",
  phone: "987654321",
};

test.each<[Partial<CreditCustomerForm>, readonly string[]]>([
  [{}, []],
  [{ name: " An " }, ["name"]],
  [{ documentNumber: "4567891" }, ["documentNumber"]],
  [{ docType: "RUC", documentNumber: "20512345671" }, []],
  [{ docType: "RUC", documentNumber: "20512345678" }, ["documentNumber"]],
  [{ docType: "RUC" }, ["documentNumber"]],
  [{ phone: "014567890" }, ["phone"]],
  [{ creditLimit: "350," }, []],
  [{ creditLimit: "0" }, ["creditLimit"]],
  [newCreditCustomerFields, ["name", "documentNumber", "phone"]],
])("of a new customer with %j, %j is refused", (fields, refused) => {
  expect(Object.keys(validateNewCreditCustomer({ ...ana, ...fields }, []))).toEqual(refused);
});

test.each<[Partial<CreditCustomerForm>, boolean]>([
  [{}, true],
  [{ documentNumber: "12345678" }, true],
  [{ documentNumber: "12345678", name: "José Torres" }, false],
  [{ documentNumber: "12345678", phone: "912345678" }, false],
])("with %j, whether Ana gets a second limit is noticed: %s", (fields, isKnown) => {
  const known = testCustomer({
    name: "ANA TORRES",
    documentNumber: "45678912",
    phone: "987654321",
  });
  const { documentNumber } = validateNewCreditCustomer({ ...ana, ...fields }, [known]);
  expect(documentNumber?.includes("ANA TORRES ya está registrado") ?? false).toBe(isKnown);
});
