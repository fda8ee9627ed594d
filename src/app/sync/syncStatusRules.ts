export type SyncStatusType = "offline" | "syncing" | "error" | "pending" | "synced";

export interface SyncFacts {
  readonly isOnline: boolean;
  readonly isSyncing: boolean;
  readonly pendingCount: number;
  readonly lastError: string | null;
}

/** What the badge says. The first thing that holds is the one that matters. */
export function syncStatusLabel(facts: SyncFacts): { label: string; type: SyncStatusType } {
  const { isOnline, isSyncing, pendingCount, lastError } = facts;
  const pending = `Sincronizando ${pendingCount} pendientes`;
  if (!isOnline) return { label: "Guardado Local (Offline)", type: "offline" };
  if (isSyncing) return { label: pendingCount > 0 ? pending : "Sincronizando...", type: "syncing" };
  if (lastError) return { label: "Sin sincronizar", type: "error" };
  if (pendingCount > 0) return { label: pending, type: "pending" };
  return { label: "Sincronizado", type: "synced" };
}
