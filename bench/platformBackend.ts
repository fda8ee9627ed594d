import type { Page } from "@playwright/test";

const cookie = "bench-businesses";

/** Says how many businesses the answer below has. */
export const setBusinesses = (count: number): void => {
  // biome-ignore lint/suspicious/noDocumentCookie: it travels with each request, and older browsers have no other way
  document.cookie = `${cookie}=${count}; path=/`;
};

/** Answers the console's question for all businesses, as there is no backend here. */
export const answerConsole = (page: Page): Promise<unknown> =>
  page.route("**/rest/v1/rpc/platform_list_tenants", async (route) => {
    const sent = (await route.request().allHeaders()).cookie ?? "";
    const count = Number(sent.match(`${cookie}=(\\d+)`)?.[1] ?? 0);
    await route.fulfill({ json: Array.from({ length: count }, (_, index) => businessRow(index)) });
  });

const businessRow = (index: number) => ({
  id: `business-${index}`,
  businessName: `COMERCIAL ${index} SAC`,
  tradeName: `Comercial ${index}`,
  storeName: "Principal",
  taxId: String(20_100_000_000 + index),
  address: "Av. Arequipa 1240",
  city: "Lima",
  phone: "987654321",
  businessType: "BODEGA",
  isSandbox: false,
  activeModules: ["POS", "SALES", "PRODUCTS", "INVENTORY", "CRM", "REPORTS", "USERS"],
  igvSchedule: [],
  createdAt: new Date(Date.UTC(2026, 0, 1) + index * 60_000).toISOString(),
  updatedAt: "2026-07-01T13:00:00.000Z",
});
