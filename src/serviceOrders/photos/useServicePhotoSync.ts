import { useEffect } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import type { TenantId } from "#core/db/records/ids";

const passEveryMs = 120_000;

/** While the workshop is open here, its photos come and go by themselves. */
export function useServicePhotoSync(): void {
  const { storeId, isReadOnly } = useSession();
  useEffect(() => {
    if (isReadOnly) return;
    const start = () => syncServicePhotosSoon(storeId);
    start();
    window.addEventListener("online", start);
    const timer = setInterval(start, passEveryMs);
    return () => {
      window.removeEventListener("online", start);
      clearInterval(timer);
    };
  }, [storeId, isReadOnly]);
}

/** Nobody waits for it: what can't be sent now goes with the next pass. */
export function syncServicePhotosSoon(storeId: TenantId): void {
  serviceRegistry.servicePhotos
    .syncPhotos({ tenantId: storeId, storeId })
    .catch((cause: unknown) => console.error("[fotos]", cause));
}
