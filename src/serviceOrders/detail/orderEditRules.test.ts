import { expect, test } from "vitest";
import { testServiceOrder } from "../../../testing/serviceRecords";
import { orderEditChanges, orderEditForm } from "./orderEditRules";

const order = testServiceOrder({ warrantyDays: 30, notes: "Llamar" });
const changesOf = (typed: Partial<ReturnType<typeof orderEditForm>>) => {
  const opened = orderEditForm(order);
  return orderEditChanges(order, opened, { ...opened, ...typed });
};

test.each([
  [{}, {}],
  [{ phone: "+51 987 654 321", name: " María Flores " }, {}],
  [
    { color: "Azul" },
    { device: { type: "CELULAR", brand: "Samsung", model: "A54", color: "Azul", imei: "" } },
  ],
  [
    { warrantyDays: "", notes: "" },
    { warrantyDays: undefined, notes: "" },
  ],
])("typing %j changes %j", (typed, changes) => {
  expect(changesOf(typed)).toStrictEqual(changes);
});

test("refuses what the order can't do without", () => {
  expect(() => changesOf({ reportedFault: " " })).toThrow("Escribe la falla que cuenta el cliente");
});
