import { expect, test } from "vitest";
import type { CashMovement } from "#core/db/records/cashShift";
import { cashMovementReasonLabel } from "./cashMovementReasonRules";
import { isUnusualDeposit, movementAmount, type TypedMovement } from "./cashMovementRules";

const small = {
  type: "OUT",
  currency: "PEN",
  amountText: "20",
  reason: "GASTO_MENOR",
  notes: "",
} as const;

test.each<[Partial<TypedMovement>, number | null, number | string]>([
  [{ amountText: " 12,5 " }, 50, 12.5],
  [{ amountText: "50" }, 50, 50],
  [{ amountText: "50.10" }, 50, "No puede retirar mas del efectivo disponible en caja (S/ 50.00)"],
  [{ amountText: "0.10" }, -9, "No puede retirar mas del efectivo disponible en caja (-S/ 9.00)"],
  [{ amountText: "50.10" }, null, 50.1],
  [{ amountText: "900", type: "IN", reason: "INGRESO_EXTRA" }, 50, 900],
  [{ amountText: "0" }, 50, "Ingrese un monto valido mayor a S/ 0.00"],
  [{ amountText: "-5" }, 50, "Ingrese un monto valido mayor a S/ 0.00"],
  [{ amountText: "1.234,50" }, 50, "Ingrese un monto valido mayor a S/ 0.00"],
  [{ amountText: "1,200", type: "IN" }, 50, "Escribe los miles sin coma: 1200."],
  [{ amountText: "5.05" }, 50, "No hay monedas menores a S/ 0.10"],
  [{ amountText: "5.05", currency: "USD" }, 50, 5.05],
  [
    { amountText: "60", currency: "USD" },
    50,
    "No puede retirar mas del efectivo disponible en caja ($ 50.00)",
  ],
  [{ reason: "PAGO_PROVEEDOR", notes: " " }, 50, "Por favor indique el detalle o comprobante"],
  [{ reason: "OTRO", notes: "Gas" }, 50, 20],
])("%o with %s in the drawer: %s", (typed, available, outcome) => {
  const read = () => movementAmount({ ...small, ...typed }, available);
  if (typeof outcome === "number") expect(read()).toBe(outcome);
  else expect(read).toThrow(outcome);
});

test("a deposit like a barcode is questioned, what leaves the drawer is bounded by it", () => {
  expect(isUnusualDeposit("IN", 7_750_005)).toBe(true);
  expect(isUnusualDeposit("IN", 500)).toBe(false);
  expect(isUnusualDeposit("OUT", 12_000)).toBe(false);
});

test.each<[CashMovement["type"], string, string]>([
  ["IN", "OTRO", "Otro Ingreso"],
  ["OUT", "OTRO", "Otro Retiro"],
  ["IN", "REPUESTO_SERVICIO", "Repuesto de servicio tecnico"],
  ["OUT", "PROPINAS", "PROPINAS"],
])("%s for %s reads %j", (type, reason, label) => {
  expect(cashMovementReasonLabel({ type, reason: reason as CashMovement["reason"] })).toBe(label);
});
