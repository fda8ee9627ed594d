import { expect, test } from "vitest";
import { testCustomer } from "../../testing/records";
import { searchCustomers } from "./customerSearchRules";

const maria = testCustomer({ id: "maria", documentNumber: "45678912", phone: "987205321" });
const company = testCustomer({ id: "company", name: "EL SOL", documentNumber: "20512345678" });
const shop = testCustomer({ id: "shop", name: "Café 205", customerType: "WHOLESALE" });

test.each([
  [" 205 ", ["maria", "company", "shop"]],
  ["el sol", ["company"]],
  ["cafe", ["shop"]],
  ["987 205", ["maria"]],
  ["+51 987 205 321", ["maria"]],
  ["987-205-321", ["maria"]],
  ["", ["maria", "company", "shop"]],
  ["nadie", []],
])("finds %s in names, documents and phones", (search, expected) => {
  expect(searchCustomers([maria, company, shop], search).map(({ id }) => id)).toEqual(expected);
});
