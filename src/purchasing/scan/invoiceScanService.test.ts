import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { InvoiceScanDraft } from "#core/db/records/invoiceScan";
import { testReceipt } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { InvoiceScanService } from "./invoiceScanService";
import { parseInvoiceScan } from "./reading/invoiceScanRules";
import { buildScanDraft } from "./scanDraftRules";

const start = new Date("2026-03-02T15:00:00.000Z");
beforeEach(() => void vi.useFakeTimers({ now: start, toFake: ["Date"] }));
afterEach(() => void vi.useRealTimers());

const scan = parseInvoiceScan({ supplierName: "Andina" });
const ana = { tenantId: "tenant-1", userId: "ana" };
const draftOf = (id: string, fields: Partial<InvoiceScanDraft> = {}): InvoiceScanDraft => ({
  ...buildScanDraft({ id, ...ana }, { scan, qr: null }, start),
  ...fields,
});

function open() {
  const db = openTestDatabase();
  return { db, scans: new InvoiceScanService(db) };
}

test("somebody goes on with the last invoice that he read, for seven days", async () => {
  const { db, scans } = open();
  await scans.putDraft(draftOf("first", { updatedAt: "2026-03-01T10:00:00.000Z" }));
  await scans.putDraft(draftOf("last"));
  await scans.putDraft(draftOf("of luis", { userId: "luis", updatedAt: "2026-03-03" }));
  const find = async () => (await scans.findDraft(ana.tenantId, ana.userId))?.id;
  expect(await find()).toBe("last");

  await db.purchaseReceipts.add(testReceipt({ id: "last" }));
  expect(await find()).toBe("first");
  await scans.clearFinishedDrafts();
  expect(await db.invoiceScanDrafts.toCollection().primaryKeys()).toEqual(["first", "of luis"]);

  vi.setSystemTime("2026-03-09T15:00:00.000Z");
  expect(await find()).toBeUndefined();
  await scans.clearFinishedDrafts();
  expect(await db.invoiceScanDrafts.count()).toBe(0);
});

test("a second page renews the draft, and its corrections begin anew", () => {
  const edits = { header: { supplierName: "x", invoiceNumber: "" }, lines: [] };
  const later = new Date("2026-03-04T15:00:00.000Z");
  expect(buildScanDraft(draftOf("1", { edits }), { scan, qr: null }, later)).toEqual({
    ...draftOf("1", { scans: [scan, scan], updatedAt: later.toISOString() }),
    expiresAt: "2026-03-11T15:00:00.000Z",
  });
});

test("corrections don't bring back a draft that ended elsewhere", async () => {
  const { db, scans } = open();
  await scans.saveDraftEdits("gone", {
    header: { supplierName: "", invoiceNumber: "" },
    lines: [],
  });
  expect(await db.invoiceScanDrafts.count()).toBe(0);
});

test("a stale name goes, unless the same delivery gave it a new meaning", async () => {
  const { scans } = open();
  const learn = (itemId: string, printedText: string, staleAliasIds: string[] = []) =>
    scans.learnAliases({
      ...ana,
      supplierRuc: "20100047218",
      lines: [{ printedText, itemType: "PRODUCT", itemId, entryUnit: "UND", unitsPerPack: 1 }],
      staleAliasIds,
    });
  await learn("old", "ARZ 5K");
  await learn("old", "AZUCAR");
  const stale = (await scans.getAliases(ana.tenantId)).map(({ id }) => id);
  await learn("new", "Arz. 5 K", stale);
  expect(await scans.getAliases(ana.tenantId)).toMatchObject([
    { itemId: "new", normalizedText: "arroz 5 kg", timesUsed: 1 },
  ]);
});
