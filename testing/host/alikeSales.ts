import { expect, type Page } from "@playwright/test";
import type { CashShift } from "#core/db/records/cashShift";
import type { Product } from "#core/db/records/product";
import type { Sale, SaleItem } from "#core/db/records/sale";
import type { TestBackend } from "../backend/testBackend";
import { signIn } from "./openDemoTill";
import { readStored } from "./readStored";

// Sales at the demo shop's counter that are all alike, so that their number says what everything must add up to.

export const press = (page: Page, name: string | RegExp) =>
  page.getByRole("button", { name, exact: true }).last().click();

/** Rings up a bread and a pack of six, S/ 8.50 in all at the demo shop. */
export async function fillCheckout(page: Page): Promise<void> {
  await page.getByRole("button", { name: /^Pan francés/i }).click();
  await press(page, /^Six pack/);
  await press(page, "Pagos");
  await press(page, "Exacto");
}

/** Answers the number on the receipt. */
export async function sell(page: Page): Promise<string> {
  await fillCheckout(page);
  await press(page, "Validar");
  const receipt = page.getByRole("dialog", { name: "Vista previa de impresión" });
  const number = await receipt
    .getByText(/^\w{4}-\d{6}$/)
    .first()
    .innerText();
  await press(page, "Cerrar");
  return number;
}

/** The checkout has a button of the same name, and stays until the sale is stored. */
export const closeReceipt = (page: Page) =>
  page
    .getByRole("dialog", { name: "Vista previa de impresión" })
    .getByRole("button", { name: "Cerrar", exact: true })
    .last()
    .click();

export interface Books {
  readonly sales: readonly Sale[];
  readonly saleItems: readonly SaleItem[];
  readonly products: readonly Product[];
  readonly cashShifts: readonly CashShift[];
}

/** All sales are alike, so that their number says everything else. */
export function expectToAddUp({ sales, saleItems, products, cashShifts }: Books): void {
  const count = sales.length;
  for (const series of new Set(sales.map((sale) => sale.series))) {
    const numbers = sales.filter((sale) => sale.series === series).map((sale) => sale.correlative);
    expect(numbers.sort((a, b) => a - b)).toEqual(numbers.map((_, index) => index + 1));
  }
  expect(saleItems).toHaveLength(2 * count);
  const stockOf = (name: string) => products.find((product) => product.name === name)?.currentStock;
  expect(stockOf("Pan Francés")).toBe(120 - count);
  expect(stockOf("Agua Mineral 625 ml")).toBe(72 - 6 * count);
  const totals = { salesCount: count, totalSales: 8.5 * count, expectedCash: 8.5 * count };
  expect(cashShifts).toEqual([expect.objectContaining(totals)]);
}

/** What the till has on its disk. */
export const readBooks = (page: Page): Promise<Books> =>
  readStored<Books>(page, ["sales", "saleItems", "products", "cashShifts"]);

/** What has reached the backend. */
export async function sentBooks({ database }: TestBackend, storeId: string): Promise<Books> {
  const books = { sales: [], saleItems: [], products: [], cashShifts: [] };
  const rows = await database.query<{ entity: keyof Books; data: never }>(
    `select entity, data from sync_records
    where tenant_id = $1 and entity in ('sales', 'saleItems', 'products', 'cashShifts')`,
    [storeId],
  );
  for (const { entity, data } of rows) books[entity].push(data);
  return books;
}

/** Who signed in just before the power went has to do it again. */
export async function enterCounter(page: Page, email: string, password: string): Promise<void> {
  const counter = page.getByRole("main").getByRole("button", { name: /^Punto de Venta/ });
  const enter = page.getByRole("button", { name: "Iniciar Sesión" });
  await expect(counter.or(enter)).toBeVisible();
  if (await enter.isVisible()) await signIn(page, email, password);
  await counter.click();
}

export async function openShift(page: Page): Promise<void> {
  await press(page, "Abrir Turno");
  await press(page, "Confirmar Apertura de Caja");
  await expect(page.getByText("Turno Abierto")).toBeVisible();
}
