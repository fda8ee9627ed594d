import { expect, test } from "vitest";
import { testTenant } from "../../../testing/records";
import {
  defaultCompanyBillingForm,
  parseCompanyBillingConfig,
  whyOnlyNotes,
} from "./companyBillingRules";

test("a new company starts where its business may issue boletas, and nobody is left to guess", () => {
  const [trial, real] = [testTenant({ isSandbox: true }), testTenant({ isSandbox: false })];
  expect(defaultCompanyBillingForm(trial).environment).toBe("BETA");
  const production = defaultCompanyBillingForm(real);
  expect(production.environment).toBe("PRODUCCION");
  expect(whyOnlyNotes(real, production, null)).toBeNull();

  const saved = (sol_configured: boolean) => parseCompanyBillingConfig({ sol_configured });
  const beta = { ...production, environment: "BETA" } as const;
  expect(whyOnlyNotes(real, beta, saved(true))).toBe(
    "En pruebas, este negocio solo emite notas de venta",
  );
  expect(whyOnlyNotes(trial, beta, saved(true))).toBeNull();
  expect(whyOnlyNotes(real, production, saved(false))).toContain("Sin cuenta SOL");
  expect(whyOnlyNotes(real, production, saved(true))).toBeNull();
});
