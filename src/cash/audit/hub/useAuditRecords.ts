import { useEffect, useEffectEvent, useState } from "react";
import type { Terminal } from "#access/terminals/cajaRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useAction } from "#app/widgets/useAction";
import type { TenantId } from "#core/db/records/ids";
import { type AuditDatasets, type CountSummary, emptyAuditDatasets } from "../auditDatasetRules";

/** The records of the whole business, each kind as soon as it is read, and anew when somebody asks for it. */
export function useAuditRecords() {
  const { store } = useSession();
  const [datasets, setDatasets] = useState<AuditDatasets | null>(null);
  const [inventorySessions, setInventorySessions] = useState<readonly CountSummary[] | null>(null);
  const [terminals, setTerminals] = useState<readonly Terminal[] | null | undefined>();

  const loading = useAction(async () => {
    const { audit } = serviceRegistry;
    try {
      const loaded = await audit.loadAllAuditDatasets(store);
      setDatasets(loaded);
      const storeIds = loaded.allStores.map(({ id }) => id);
      void loadTerminals(storeIds);
      const sessions = await audit.loadInventorySessions(storeIds);
      setInventorySessions((shown) => sessions ?? shown);
    } catch (error) {
      console.error("Error cargando datos de auditoria:", error);
      throw new Error("No se pudieron leer los registros de este equipo. Intenta de nuevo.");
    }
  });

  async function loadTerminals(storeIds: readonly TenantId[]) {
    setTerminals((shown) => shown ?? undefined);
    const loaded = await serviceRegistry.audit.loadTerminals(storeIds);
    // This device is always one of them: none at all means that the backend didn't answer.
    setTerminals((shown) => (loaded.length > 0 ? loaded : (shown ?? null)));
  }

  const loadFirst = useEffectEvent(() => void loading.run());
  useEffect(() => loadFirst(), []);

  return {
    ...(datasets ?? emptyAuditDatasets),
    inventorySessions,
    /** Undefined while the backend is being asked, null when it didn't answer. */
    terminals,
    hasData: datasets !== null,
    isIncomplete: datasets?.isIncomplete || (!loading.isRunning && inventorySessions === null),
    loading,
  };
}
