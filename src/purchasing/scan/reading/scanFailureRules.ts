/** Why there is no reading, as the server and the device name it. */
export type ScanFailureCode = keyof typeof scanErrorMessages;

/**
 * The keys are the codes, since ScanFailureCode is taken from them. A new code starts here with
 * its text; if the server may send it, serverCodes needs it too, or it arrives as BAD_RESPONSE.
 */
export const scanErrorMessages = {
  UNREADABLE:
    "No se pudo leer la factura. Toma otra foto de frente, con buena luz y sin cortar los bordes.",
  TOO_LARGE: "El archivo es muy pesado. Toma la foto de nuevo.",
  BAD_FILE: "El archivo no es una foto o un PDF válido.",
  PDF_PAGES: "El PDF tiene más de una página. Sube una hoja a la vez.",
  RATE_LIMIT: "Demasiados escaneos seguidos. Espera un minuto.",
  AI_NOT_CONFIGURED: "La lectura con IA no está disponible todavía.",
  AI_UNAVAILABLE: "Pemi no respondió. Intenta de nuevo en un momento.",
  OFFLINE: "Sin conexión. Conéctate a internet para que Pemi lea la factura.",
  BAD_RESPONSE: "La respuesta no se entendió. Intenta de nuevo.",
  CANCELLED: "Lectura cancelada.",
} as const;
