/*
 * Holds the wording of each waste reason and answers every question about a reason from that one
 * table. The lists to choose and to filter from are derived from it when the module loads. The
 * label functions take any string, since records also carry reasons written by counts, and hand
 * what the table lacks to countReasonLabel.
 */
import { countReasonLabel } from "../countReasonRules";

/** Codes that records carry. */
export type WasteReason =
  | "VENCIMIENTO"
  | "ROTURA_DETERIORO"
  | "ROBO_HURTO"
  | "MERMA_DESCONOCIDA"
  | "DEFECTO_FABRICA"
  | "DERRAME_MANIPULACION"
  | "MUESTRA_DEGUSTACION"
  | "CONSUMO_INTERNO"
  | "ROTURA"
  | "MUESTRA"
  | "FALLA_HORNO"
  | "MERMA_DESPACHO";

/**
 * The optional fields steer behaviour: leaving out choice or filter removes the reason from that
 * list, while records that carry it are still labelled.
 */
interface ReasonWords {
  /** For whoever writes something off. A reason without it is of a transfer, or only in older records. */
  readonly choice?: string;
  /**
   * CONSUMO_INTERNO has a choice but no filter, so it can be recorded but is not offered as a
   * filter.
   */
  readonly filter?: string;
  readonly badge: string;
  /** In workbooks. */
  readonly short: string;
  /** As the most frequent one; else its code. */
  readonly frequent?: string;
  /** Goods that somebody could have saved. */
  readonly isAlarming?: boolean;
}

/** Why goods are written off, in the order in which people choose. */
const wordsByReason: Readonly<Record<WasteReason, ReasonWords>> = {
  VENCIMIENTO: {
    choice: "Vencimiento / Caducidad",
    filter: "Vencimiento",
    badge: "Vencimiento / Caducidad",
    short: "Vencimiento",
    frequent: "Vencimiento",
    isAlarming: true,
  },
  ROTURA_DETERIORO: {
    choice: "Rotura / Daño de Empaque",
    filter: "Rotura / Daño",
    badge: "Rotura / Daño",
    short: "Rotura o daño",
    frequent: "Rotura / Daño",
    isAlarming: true,
  },
  ROBO_HURTO: {
    choice: "Robo / Hurto Comprobado",
    filter: "Robo / Hurto",
    badge: "Robo / Hurto",
    short: "Robo o hurto",
    frequent: "Robo / Hurto",
  },
  MERMA_DESCONOCIDA: {
    choice: "Merma Desconocida (Faltante)",
    filter: "Merma desconocida",
    badge: "Merma Desconocida",
    short: "Desconocida",
    frequent: "Desconocida",
  },
  DEFECTO_FABRICA: {
    choice: "Defecto de Fábrica / Falla Origen",
    filter: "Defecto de fábrica",
    badge: "Defecto de Fábrica",
    short: "Defecto de fábrica",
    frequent: "Fábrica",
  },
  DERRAME_MANIPULACION: {
    choice: "Derrame / Accidente en Góndola",
    filter: "Derrame góndola",
    badge: "Derrame en Tienda",
    short: "Derrame",
    frequent: "Derrame",
  },
  MUESTRA_DEGUSTACION: {
    choice: "Muestra / Degustación Comercial",
    filter: "Muestra",
    badge: "Muestra",
    short: "Muestra",
    frequent: "Muestra",
  },
  CONSUMO_INTERNO: {
    choice: "Consumo Interno / Retiro de Tienda",
    badge: "Consumo Interno",
    short: "Consumo interno",
    frequent: "Consumo Interno",
  },
  ROTURA: {
    badge: "Rotura / Daño",
    short: "Rotura o daño",
    frequent: "Rotura / Daño",
    isAlarming: true,
  },
  MUESTRA: { badge: "Muestra", short: "Muestra", frequent: "Muestra" },
  FALLA_HORNO: { badge: "Falla Operativa", short: "Falla de horno" },
  MERMA_DESPACHO: {
    badge: "Pérdida en Traslado",
    short: "Pérdida en traslado",
    frequent: "Pérdida en Traslado",
  },
};

/**
 * Object.entries follows the order in which the table is written, so moving an entry there moves
 * it in the lists too. An entry without the wanted wording yields an empty array, which flatMap
 * drops.
 */
const labelled = (kind: "choice" | "filter") =>
  Object.entries(wordsByReason).flatMap(([reason, { [kind]: label }]) =>
    label ? [{ id: reason as WasteReason, label }] : [],
  );

/**
 * Built while the module loads, so both the table and labelled must stand above this line.
 */
export const wasteReasons = labelled("choice");
export const filteredReasons = labelled("filter");

/**
 * Only the table's own keys count; the in operator would also accept inherited names such as
 * "toString".
 */
export const isWasteReason = (reason: string): reason is WasteReason =>
  Object.hasOwn(wordsByReason, reason);

/**
 * An unknown reason gives an empty object rather than undefined, so the functions below can read a
 * field and fall back with ??.
 */
const wordsOf = (reason: string): Partial<ReasonWords> =>
  isWasteReason(reason) ? wordsByReason[reason] : {};

// Counts write their own reasons on what they adjust.

export const wasteReasonLabel = (reason: string): string =>
  wordsOf(reason).short ?? countReasonLabel(reason);

export const wasteBadgeLabel = (reason: string): string =>
  wordsOf(reason).badge ?? countReasonLabel(reason);

/**
 * A known reason may lack this wording as well: FALLA_HORNO goes on to countReasonLabel although
 * the table has a badge for it.
 */
export const frequentReasonLabel = (reason: string): string =>
  wordsOf(reason).frequent ?? countReasonLabel(reason);

/**
 * Reasons that only counts write, and codes nobody knows, are not alarming.
 */
export const isAlarming = (reason: string): boolean => wordsOf(reason).isAlarming ?? false;
