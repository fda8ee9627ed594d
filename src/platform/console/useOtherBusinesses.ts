/*
 * Reads once, on mount, which businesses are kept apart, and lets the user move one in or out. A
 * move changes the local set first and is undone if the backend refuses it. An error from moving
 * is shown ahead of one from reading.
 */
import { useEffect, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { errorMessage } from "#app/widgets/errorMessage";
import { useAction } from "#app/widgets/useAction";
import type { TenantId } from "#core/db/records/ids";

const noAnswer = "Sin conexion con la nube";

/** The businesses that are kept apart, under "Otros". */
export function useOtherBusinesses() {
  const [otherIds, setOtherIds] = useState<ReadonlySet<TenantId>>(new Set());
  const [readError, setReadError] = useState<string | null>(null);

  useEffect(() => {
    // Keeps an answer that arrives after unmounting from setting state.
    let isOver = false;
    serviceRegistry.platform.listOtherBusinesses().then(
      (ids) => !isOver && setOtherIds(new Set(ids)),
      (cause: unknown) =>
        !isOver && setReadError(`No se pudo leer "Otros": ${errorMessage(cause, noAnswer)}`),
    );
    return () => {
      isOver = true;
    };
  }, []);

  function put(id: TenantId, isOther: boolean) {
    // Works on the latest set, not the rendered one, and copies it because React ignores an update
    // that returns the same object.
    setOtherIds((ids) => {
      const next = new Set(ids);
      if (isOther) next.add(id);
      else next.delete(id);
      return next;
    });
  }

  // The row moves at once, and comes back when the cloud refuses. A second press waits for the answer.
  const move = useAction(async (id: TenantId) => {
    setReadError(null);
    // Fixed before the change, so a failure can put back the exact opposite.
    const isOther = !otherIds.has(id);
    put(id, isOther);
    await serviceRegistry.platform.setOtherBusiness(id, isOther).catch((cause: unknown) => {
      put(id, !isOther);
      throw new Error(`No se pudo mover el negocio: ${errorMessage(cause, noAnswer)}`);
    });
  });

  return {
    otherIds,
    toggleOther: (id: TenantId) => void move.run(id),
    error: move.error ?? readError,
  };
}
