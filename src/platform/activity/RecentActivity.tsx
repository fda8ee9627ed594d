import { useEffect, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { errorMessage } from "#app/widgets/errorMessage";
import { Loading } from "#app/widgets/Loading";
import { Notice } from "#app/widgets/Notice";
import type { TenantId } from "#core/db/records/ids";
import { AuditEntryList } from "./AuditEntryList";
import type { AuditEntry } from "./activityRules";

const mostShown = 20;

/** The latest lines about one business, as they were when it was opened. */
export function RecentActivity({ tenantId }: { tenantId: TenantId }) {
  const [entries, setEntries] = useState<readonly AuditEntry[] | null>(null);
  const [error, setError] = useState<string | null>(null);

  useEffect(() => {
    let isOver = false;
    serviceRegistry.platform.listAuditLog(tenantId, mostShown).then(
      (found) => !isOver && setEntries(found),
      (cause: unknown) => !isOver && setError(errorMessage(cause, "Sin conexion con la nube")),
    );
    return () => {
      isOver = true;
    };
  }, [tenantId]);

  if (error) return <Notice variant="danger">{`No se pudo leer la actividad: ${error}`}</Notice>;
  return entries ? (
    <AuditEntryList entries={entries} hidesTenant />
  ) : (
    <Loading label="Cargando..." />
  );
}
