/*
 * Pairs the codes of waste reasons with two wordings: a long one to choose from and a short one
 * for lists. The short names cover more codes than the choices do, so a record with ROTURA,
 * MUESTRA or FALLA_HORNO still gets a label though nobody can pick those here.
 */
import { countReasonLabel } from "../countReasonRules";

/** Why goods are written off, with the words people choose from. */
export const wasteReasons = [
  { id: "VENCIMIENTO", label: "Vencimiento / Caducidad" },
  { id: "ROTURA_DETERIORO", label: "Rotura / Daño de Empaque" },
  { id: "ROBO_HURTO", label: "Robo / Hurto Comprobado" },
  { id: "MERMA_DESCONOCIDA", label: "Merma Desconocida (Faltante)" },
  { id: "DEFECTO_FABRICA", label: "Defecto de Fábrica / Falla Origen" },
  { id: "DERRAME_MANIPULACION", label: "Derrame / Accidente en Góndola" },
  { id: "MUESTRA_DEGUSTACION", label: "Muestra / Degustación Comercial" },
  { id: "CONSUMO_INTERNO", label: "Consumo Interno / Retiro de Tienda" },
] as const;

/** Short names for lists, also of reasons that only older records carry. */
const shortLabels: Readonly<Record<string, string>> = {
  VENCIMIENTO: "Vencimiento",
  ROTURA_DETERIORO: "Rotura o daño",
  ROBO_HURTO: "Robo o hurto",
  MERMA_DESCONOCIDA: "Desconocida",
  DEFECTO_FABRICA: "Defecto de fábrica",
  DERRAME_MANIPULACION: "Derrame",
  MUESTRA_DEGUSTACION: "Muestra",
  CONSUMO_INTERNO: "Consumo interno",
  ROTURA: "Rotura o daño",
  MUESTRA: "Muestra",
  FALLA_HORNO: "Falla de horno",
};

/**
 * A code without a short name goes to countReasonLabel: "ROTURA" gives "Rotura o daño" directly,
 * while a reason written by a count takes the second way.
 */
export const wasteReasonLabel = (reason: string): string =>
  shortLabels[reason] ?? countReasonLabel(reason);
