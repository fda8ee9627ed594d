import { useEffect, useMemo, useState } from "react";
import { chainRootId } from "#admin/stores/storeScopeRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { searchSuppliers } from "./supplierMatchRules";

/** The suppliers of the business in which somebody works: the active ones first, by name. */
export function useSupplierList() {
  const { storeId, stores } = useSession();
  const businessId = chainRootId(storeId, stores);
  const [hasFailed, setHasFailed] = useState(false);
  const stored = useLiveQuery(
    () => serviceRegistry.suppliers.loadSuppliers(businessId).catch(() => []),
    [businessId],
  );

  useEffect(() => {
    // Fills the directory of a device that has none yet; the live query shows what comes of it.
    serviceRegistry.suppliers.list(businessId).then(
      () => setHasFailed(false),
      (error: unknown) => {
        console.error("[proveedores]", error);
        setHasFailed(true);
      },
    );
  }, [businessId]);

  return {
    /** For what the service saves. */
    businessId,
    suppliers: useMemo(() => searchSuppliers(stored ?? [], ""), [stored]),
    isLoading: stored === undefined,
    loadError: hasFailed ? "No se pudo leer la lista de proveedores." : null,
  };
}
