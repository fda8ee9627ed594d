import { expect, test } from "vitest";
import { type SyncFacts, type SyncStatusType, syncStatusLabel } from "./syncStatusRules";

test.each<[string, SyncStatusType, Partial<SyncFacts>]>([
  ["Guardado Local (Offline)", "offline", { isOnline: false, isSyncing: true, pendingCount: 3 }],
  ["Sincronizando 3 pendientes", "syncing", { isSyncing: true, pendingCount: 3, lastError: "x" }],
  ["Sincronizando...", "syncing", { isSyncing: true }],
  ["Sin sincronizar", "error", { lastError: "x", pendingCount: 3 }],
  ["Sincronizando 3 pendientes", "pending", { pendingCount: 3 }],
  ["Sincronizado", "synced", {}],
])("says %s", (label, type, facts) => {
  const calm = { isOnline: true, isSyncing: false, pendingCount: 0, lastError: null };
  expect(syncStatusLabel({ ...calm, ...facts })).toEqual({ label, type });
});
