/** Why a count found more or less than the books say, with the words people choose from. */
export const countReasonLabels = {
  MERMA_NATURAL: "Merma natural / Deshidratación",
  VENCIMIENTO: "Vencimiento / Caducidad",
  ROTURA_ACCIDENTAL: "Rotura / Daño accidental",
  ERROR_OPERATIVO: "Error de despacho previo",
  DEFECTO_PRODUCCION: "Falla de elaboración",
  OTRO: "Diferencia de conteo físico",
} as const;

export type CountReason = keyof typeof countReasonLabels;

/** Kept for a counted difference that nobody gave a reason for. */
export const unknownCountReason = "MERMA_DESCONOCIDA";

const labels: Readonly<Record<string, string>> = {
  ...countReasonLabels,
  [unknownCountReason]: "Desconocida",
};

/** Also of a code that an older record carries: then the code itself. */
export const countReasonLabel = (reason: string): string => labels[reason] ?? reason;
