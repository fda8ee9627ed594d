/** The sentence to show for a failure. Faults that nobody worded for people are logged instead. */
export function errorMessage(cause: unknown, general = generalFailure): string {
  if (cause instanceof Error && cause.name === "Error" && cause.message) return cause.message;
  console.error("[accion]", cause);
  return general;
}

const generalFailure =
  "No se pudo completar la operación. Inténtelo de nuevo; si vuelve a fallar, avise a soporte.";
