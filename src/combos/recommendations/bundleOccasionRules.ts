/*
 * Holds the occasions a pack can be offered for, with their labels and tones, and narrows them to
 * those that suit a business.
 */
import { isFoodBusiness } from "#assistant/businessProfileRules";
import type { BusinessType } from "#core/db/records/tenant";
import type { BundleOccasion } from "./bundleTemplateRules";

/** In the order in which they can be chosen. */
const bundleOccasions = [
  { id: "SOBRESTOCK", label: "Sobrestock", tone: "warning" },
  { id: "FUTBOL_PARTIDOS", label: "Partidos y Fútbol", tone: "success" },
  { id: "FIN_DE_SEMANA", label: "Fin de Semana", tone: "info" },
  { id: "DESAYUNO_LONCHE", label: "Desayuno y Lonche", tone: "brand" },
  { id: "KIT_DE_USO", label: "Kits para usar juntos", tone: "neutral" },
] as const satisfies readonly { readonly id: BundleOccasion; label: string; tone: string }[];

/**
 * Taken by position: whichever entry stands first becomes the fallback of occasionOf, so
 * reordering the list changes it.
 */
const [overstock] = bundleOccasions;

export const foodOccasions: readonly BundleOccasion[] = [
  "FUTBOL_PARTIDOS",
  "FIN_DE_SEMANA",
  "DESAYUNO_LONCHE",
];

/** A business that sells no food has no occasions to eat. */
export const occasionsFor = (type: BusinessType | undefined) =>
  bundleOccasions.filter(({ id }) => isFoodBusiness(type) || !foodOccasions.includes(id));

/**
 * Takes any string, so that an unknown occasion, for instance from a stored pack, still gets a
 * label and a tone.
 */
export const occasionOf = (occasion: string) =>
  bundleOccasions.find(({ id }) => id === occasion) ?? overstock;
