import { expect, test } from "vitest";
import { testProduct, testSale } from "../../../testing/records";
import type { AnyRecord } from "../db/secretFields";
import { syncStateFromEnvelope } from "../db/syncState";
import { type MergeInput, mergePulledRow } from "./pullMerge";
import type { Merge } from "./storeMerges";

const updated_at = "2026-07-02T10:00:00.000002+00:00";
const agreed: AnyRecord = { ...testProduct() }; // 10 in stock
const version = (data: AnyRecord, cloudUpdatedAt = "2026-07-01T10:00:00.000001+00:00") => ({
  ...syncStateFromEnvelope({ tenant_id: "tenant-1", entity: "products", id: "product-1", data }),
  cloudUpdatedAt,
});
const pendingEntry = { ...version(agreed), stockOpId: expect.any(String) as string };
const cheaper = { ...agreed, price: 4 };
const bought = { ...agreed, currentStock: 15 };
const sold = { ...agreed, currentStock: 8 };
const renamed = { ...agreed, name: "Otra" };

interface Case {
  local?: AnyRecord;
  entry?: MergeInput["entry"];
  /** Null is a deletion. */
  remote: AnyRecord | null;
  isWaiter?: boolean;
  result: Merge;
}

const entry = version(agreed);
const sent = { ...entry, stockOpId: "operation" };
const deleted = { record: null, entry: null };

test.each<[string, Case]>([
  ["deletes what is unchanged here", { local: agreed, entry, remote: null, result: deleted }],
  [
    "keeps an edit from a deletion",
    { local: cheaper, entry, remote: null, result: { entry: pendingEntry } },
  ],
  ["keeps a record made again", { local: agreed, remote: null, result: {} }],
  ["forgets what is deleted on both sides", { entry, remote: null, result: { entry: null } }],
  ["ignores a deletion of the unknown", { remote: null, result: {} }],
  [
    "takes a record that is new",
    { remote: agreed, result: { record: agreed, entry: version(agreed, updated_at) } },
  ],
  [
    "notes a newer time of the same version",
    { local: cheaper, entry, remote: agreed, result: { entry: version(agreed, updated_at) } },
  ],
  [
    "writes nothing twice",
    { local: agreed, entry: version(agreed, updated_at), remote: agreed, result: {} },
  ],
  ["leaves what is on its way", { local: agreed, entry: sent, remote: cheaper, result: {} }],
  [
    "leaves what is on its way, even in the version last agreed on",
    { local: sold, entry: sent, remote: agreed, result: {} },
  ],
  ["leaves a deletion that waits", { entry, remote: cheaper, result: {} }],
  [
    "recognises its own copy",
    { local: cheaper, remote: cheaper, result: { entry: version(cheaper, updated_at) } },
  ],
  [
    "takes a newer version",
    {
      local: agreed,
      entry,
      remote: cheaper,
      result: { record: cheaper, entry: version(cheaper, updated_at) },
    },
  ],
  [
    "replaces a copy that was never sent",
    {
      local: renamed,
      remote: cheaper,
      result: { record: cheaper, entry: version(cheaper, updated_at) },
    },
  ],
  [
    "adds the stock moves of both sides",
    {
      local: sold,
      entry,
      remote: bought,
      result: { record: { ...agreed, currentStock: 13 }, entry: version(bought, updated_at) },
    },
  ],
  [
    "adds them under an edit",
    {
      local: { ...sold, price: 4 },
      entry,
      remote: bought,
      result: {
        record: { ...cheaper, currentStock: 13 },
        entry: { ...pendingEntry, baseStock: 15 },
      },
    },
  ],
  [
    "adds them on a waiter's phone, which sends no products",
    {
      local: sold,
      entry,
      remote: bought,
      isWaiter: true,
      result: { record: { ...agreed, currentStock: 13 }, entry: { ...entry, baseStock: 15 } },
    },
  ],
])("%s", (_case, { local, entry, remote, isWaiter = false, result }) => {
  const row = {
    tenant_id: "tenant-1",
    entity: "products",
    id: "product-1",
    data: remote,
    updated_at,
    deleted_at: remote ? null : updated_at,
  } as const;
  expect(mergePulledRow({ row, local, entry, isWaiter, isPushed: !isWaiter })).toEqual(result);
});

test("keeps a change of any other record, and sends it even when it is taken back", () => {
  const sale: AnyRecord = { ...testSale() };
  const row = {
    tenant_id: "tenant-1",
    entity: "sales",
    id: "sale-1",
    data: { ...sale, cashierName: "Otra" },
    updated_at,
    deleted_at: null,
  } as const;
  const entry = syncStateFromEnvelope({ ...row, data: sale });
  const local = { ...sale, status: "CANCELLED" };
  const merge = mergePulledRow({ row, local, entry, isWaiter: false, isPushed: true });
  expect(merge).toEqual({ entry: { ...entry, stockOpId: expect.any(String) } });
});

test("a deletion in the old store leaves a person who moved to another", () => {
  const row = {
    tenant_id: "tenant-1",
    entity: "users",
    id: "user-1",
    data: null,
    updated_at,
    deleted_at: updated_at,
  } as const;
  const local = { id: "user-1", tenantId: "tenant-2" };
  const entry = syncStateFromEnvelope({ ...row, data: { id: "user-1", tenantId: "tenant-1" } });
  const merge = mergePulledRow({ row, local, entry, isWaiter: false, isPushed: true });
  expect(merge).toEqual({ entry: null });
});

test.each([
  ["leaves", null],
  ["gets other modules", { id: "user-1", tenantId: "tenant-1", allowedModules: ["SALON"] }],
])("a waiter who %s does so on her phone, too, whatever it noted about her", (_case, data) => {
  const hired = { id: "user-1", tenantId: "tenant-1", waiterPinHash: "no longer told" };
  const deleted_at = data ? null : updated_at;
  const row = { tenant_id: "tenant-1", entity: "users", id: "user-1", updated_at } as const;
  const merge = mergePulledRow({
    row: { ...row, data, deleted_at },
    local: { ...hired, lastLoginAt: "2026-07-02T12:00:00.000Z" },
    entry: syncStateFromEnvelope({ ...row, data: hired }),
    isWaiter: true,
    isPushed: false,
  });
  expect(merge.record).toEqual(data);
});
