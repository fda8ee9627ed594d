import { expect, test } from "vitest";
import { testTenant } from "../../../testing/records";
import {
  defaultCompanyBillingForm,
  parseCertificateStatus,
  parseCompanyBillingConfig,
  signingIssuerChanged,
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

test.each([
  ["2027-05-05T00:00:00+00:00", false],
  ["2027-05-04T19:00:00-05:00", false], // a database in another zone
  ["2030-05-05T00:00:00+00:00", true],
])(
  "a till's key of May 2027 is the one before the certificate until %s: %s",
  (expires_at, isOld) => {
    const issuer = {
      ...{ ruc: "20512345671", legal_name: "EL SOL", trade_name: "", address_line: "Jr. Puno 8" },
      ...{ ubigeo: "150101", department: "LIMA", province: "LIMA", district: "LIMA" },
      ...{ establishment_code: "0000", igv_rate: "18" },
    };
    const expiresAt = "2027-05-05T00:00:00+00:00";
    const status = { deviceLabel: "Caja 1", expiresAt, expired: false, issuer };
    const certificate = parseCertificateStatus({ expires_at });
    const company = parseCompanyBillingConfig(issuer);
    expect(signingIssuerChanged(status, company, certificate)).toBe(isOld);
  },
);
