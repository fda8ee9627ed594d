import { isNetworkFailure } from "#core/device/networkFailure";

export const cloudOfflineText = "Sin conexión con la nube. Intente de nuevo.";

interface BackendError {
  readonly message: string;
  readonly status?: number | undefined;
}

/**
 * What to say when the backend didn't get to judge what somebody typed; null when it did. A backend in trouble is no
 * wrong password and counts towards no lock.
 */
export function serverTroubleText(
  { message, status }: BackendError,
  offlineText: string,
): string | null {
  if (status === 429) return "Demasiados intentos. Espere unos minutos.";
  return !status || status >= 500 || isNetworkFailure(message) ? offlineText : null;
}
