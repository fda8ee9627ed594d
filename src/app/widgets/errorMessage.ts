/** The sentence to show for a failure. Faults that nobody worded for people are logged instead. */
export function errorMessage(
  cause: unknown,
  general = isStorageFull(cause) ? storageFullText : generalFailure,
): string {
  if (cause instanceof Error && cause.name === "Error" && cause.message) return cause.message;
  console.error("[accion]", cause);
  return general;
}

const generalFailure =
  "No se pudo completar la operación. Inténtelo de nuevo; si vuelve a fallar, avise a soporte.";

const storageFullText =
  "No se guardó nada: este equipo ya no tiene espacio. Libera espacio en el disco y vuelve a intentarlo.";

/** The local database can also learn of it only when it commits: then its own error holds the browser's. */
function isStorageFull(cause: unknown): boolean {
  const { name, inner } = (cause ?? {}) as { name?: unknown; inner?: unknown };
  return (
    name === "QuotaExceededError" ||
    (inner !== undefined && inner !== cause && isStorageFull(inner))
  );
}
