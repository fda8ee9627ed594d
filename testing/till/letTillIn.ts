import { expect, type Page } from "@playwright/test";
import type { TestBackend } from "../backend/testBackend";

/** The demo shop's administrator approves the till that asks for access on this page. */
export async function letTillIn(
  page: Page,
  backend: TestBackend,
  shop: Awaited<ReturnType<TestBackend["addDemoShop"]>>,
): Promise<void> {
  await expect(page.getByText("Esperando aprobación de un administrador")).toBeVisible();
  const office = backend.connect(shop.till);
  await office.auth.signInWithPassword({ email: shop.admin, password: shop.password });
  await backend.enterCode(office, shop.admin);
  const { data } = await office.from("sync_records").select("id").eq("entity", "approvalRequests");
  await office.rpc("decide_device_access", { p_request_id: data?.[0]?.id, p_approve: true });
  await page.evaluate(() => dispatchEvent(new Event("focus")));
  await expect(page.getByText("Rosa Quispe").first()).toBeVisible();
}
