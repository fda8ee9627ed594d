/*
 * Checks the rows and the monthly summary of the count export with two small counts. One has only
 * differences too small to matter, the other a shortage, a surplus and a difference that costs
 * nothing.
 */
import { expect, test } from "vitest";
import type { PhysicalInventoryItem, PhysicalInventorySession } from "#core/db/records/stock";
import { physicalCountExportRows, physicalCountMonthSummary } from "./physicalCountExport";

/**
 * A complete line with a shortage of 2 at 3.155 each, so -6.31 in all; each case overrides only
 * what it is about.
 */
const line = (fields: Partial<PhysicalInventoryItem>): PhysicalInventoryItem => ({
  productId: "milk",
  productName: "Leche",
  category: "",
  unit: "UND",
  systemStock: 10,
  physicalCount: 8,
  difference: -2,
  costPrice: 3.155,
  discrepancyCost: -6.31,
  reason: "VENCIMIENTO",
  ...fields,
});

const countOf = (
  day: string,
  items: readonly PhysicalInventoryItem[],
): PhysicalInventorySession => ({
  id: day,
  tenantId: "tenant-1",
  storeId: "tenant-1",
  storeName: "Panadería San Martín",
  sessionNumber: `INV-${day}`,
  conductedByUserId: "user-1",
  conductedByUserName: "Rosa Quispe",
  items,
  totalDiscrepancyUnits: 0,
  totalDiscrepancyCost: 0,
  status: "FINALIZADO",
  notes: "Cierre de Mes / Trimestre",
  createdAt: `${day}T20:00:00.000Z`,
  completedAt: `${day}T20:00:00.000Z`,
});

/**
 * The second line differs by 0.0004, under half a thousandth, and so counts as no difference. This
 * leaves the count without lines and leads to its "Sin diferencias" row.
 */
const exact = countOf("2026-03-02", [
  line({ difference: 0, discrepancyCost: 0 }),
  line({ difference: 0.0004, discrepancyCost: 0 }),
]);
const different = countOf("2026-03-01", [
  line({}),
  line({ difference: 1, discrepancyCost: 4.2 }),
  line({ difference: 3, discrepancyCost: 0 }),
]);

test("each difference is a row, the oldest count first; a count without any has one of its own", () => {
  // The newer count is passed first, so the expected order holds only if the rows are sorted.
  const rows = physicalCountExportRows([exact, different]);
  expect(
    rows.map(({ acta, producto, costo_diferencia }) => [acta, producto, costo_diferencia]),
  ).toEqual([
    ["INV-2026-03-01", "Leche", -6.31],
    ["INV-2026-03-01", "Leche", 4.2],
    ["INV-2026-03-01", "Leche", 0],
    ["INV-2026-03-02", "Sin diferencias", 0],
  ]);
  // The empty category becomes "General" and the unit cost 3.155 is rounded to 3.16.
  expect(rows[0]).toMatchObject({
    categoria: "General",
    costo: 3.16,
    motivo: "Vencimiento / Caducidad",
  });
  expect(rows[3]?.motivo).toBe("Cierre de Mes / Trimestre");
});

test("a month tells what was missing and what was over", () => {
  // Three lines differ, but the one that costs 0 adds to neither side: -6.31 and 4.2 leave -2.11.
  expect(physicalCountMonthSummary({ name: "MARZO" }, [exact, different])).toEqual({
    mes: "MARZO",
    actas: 2,
    productos: 3,
    faltante: -6.31,
    sobrante: 4.2,
    neto: -2.11,
  });
});
