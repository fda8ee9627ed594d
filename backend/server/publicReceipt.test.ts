import { expect, test } from "vitest";
import { SyncManager } from "#core/sync/syncManager";
import type { DocumentNumbers } from "#einvoice/documentNumbers";
import { SalesService } from "#pos/sales/salesService";
import { describeBackend } from "../../testing/backend/describeBackend";
import { receiptSale } from "../../testing/receipts/receiptSale";
import { openTill } from "../../testing/sync/testTill";

const token = (end: string) => end.padStart(22, "a-_Z");

describeBackend("A receipt's public page", (backend) => {
  const open = async (path: string) => {
    const answer = await fetch(`${backend().url}/b/${path}`);
    return { status: answer.status, headers: answer.headers, text: await answer.text() };
  };

  test("shows one receipt to whoever has its link, and nothing that isn't on it", async () => {
    const [store = ""] = await backend().addBusiness();
    const sale = receiptSale({
      id: "secret-sale-id",
      tenantId: store,
      receiptToken: token("one"),
      customerBusinessName: "<script>alert(1)</script> & Hijos",
      cashierId: "secret-cashier",
    });
    const items = sale.items.map((item) => ({ ...item, unitCost: 7.77 }));
    await backend().addRecord(store, "sales", { ...sale, items });
    await backend().addRecord(store, "sales", { ...sale, id: "2", receiptToken: token("two") });

    const { status, headers, text } = await open(token("one"));
    expect(status).toBe(200);
    expect(headers.get("x-robots-tag")).toBe("noindex, nofollow");
    expect(text).toContain("Panadería de Prueba");
    expect(text).toContain("F001-000123");
    expect(text).toContain("S/ 45.10");
    expect(text).toContain("&lt;script&gt;alert(1)&lt;/script&gt; &amp; Hijos");
    expect(text).not.toMatch(/<script|secret|ANULADA|7\.77/);
  });

  test("opens on the customer's phone a moment after it was shared", async () => {
    const [store = ""] = await backend().addBusiness();
    const till = await openTill(backend(), store);
    const sale = receiptSale({ id: "shared", tenantId: store });
    await till.db.sales.add(sale);
    await till.db.saleItems.bulkAdd([...sale.items]);
    const numbers = {} as DocumentNumbers; // no sale is numbered here
    const sales = new SalesService(till.db, numbers);
    const sync = new SyncManager(till.db);
    sync.start(store);
    await sync.syncOnce(); // the sale itself went long ago
    const link = await sales.ensureReceiptToken("shared", store);

    expect((await open(link)).status).toBe(404);
    const text = async () => (await open(link)).text;
    await expect.poll(text, { timeout: 25_000 }).toContain("Lonche familiar");
    sync.stop();
  });

  test("says so while the sale hasn't arrived, and for any other address", async () => {
    const [store = ""] = await backend().addBusiness();
    const early = token("early");
    for (const path of [early, "%25", early.slice(1), "undefined"]) {
      const { status, headers, text } = await open(path);
      expect([path, status]).toEqual([path, 404]);
      expect(text).toContain("aún no está disponible");
      expect(headers.get("x-robots-tag")).toBe("noindex, nofollow");
    }
    const sale = { ...receiptSale({ status: "CANCELLED", receiptToken: early }), id: "late" };
    await backend().addRecord(store, "sales", sale);
    expect((await open(early)).text).toContain("ANULADA");
    expect((await open(early.slice(1))).status).toBe(404);
  });

  test("a sale of a thousand lines opens, one that was made up to keep the server busy doesn't", async () => {
    const [store = ""] = await backend().addBusiness();
    const sale = receiptSale({ tenantId: store });
    const addSale = async (id: string, lines: number) => {
      const items = Array.from({ length: lines }, () => sale.items[0]);
      await backend().addRecord(store, "sales", { ...sale, id, items, receiptToken: token(id) });
    };
    await addSale("long", 1000);
    await addSale("endless", 60_000);
    expect((await open(token("long"))).text.match(/<tr>/g)).toHaveLength(1001);
    expect((await open(token("endless"))).status).toBe(404);
  });

  test("another business can't put its own receipt behind a link it knows", async () => {
    const [store = ""] = await backend().addBusiness();
    const [other = ""] = await backend().addBusiness();
    const known = token("known");
    await backend().addRecord(store, "sales", { ...receiptSale({ receiptToken: known }) });
    await backend().addRecord(other, "sales", { ...receiptSale({ receiptToken: known }) });
    expect((await open(known)).status).toBe(404);
  });
});
