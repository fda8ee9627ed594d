/*
 * Turns candidates for packs into the texts and figures that a store sees when the assistant gives
 * no usable wording. Texts come from the candidate's template if it has one, and otherwise from a
 * table by occasion. The results are saved as JSON by fetchSmartBundles, so their shape is also a
 * storage format.
 */
import type { Soles } from "#core/db/money/cents";
import { formatFixed } from "#core/db/money/numbers";
import type { ProductId } from "#core/db/records/ids";
import type { BundleCandidate } from "./bundleCandidateRules";
import type { BundleOccasion } from "./bundleTemplateRules";

/** A proposed pack with its texts. Kept on devices under these names. */
export interface SmartBundleRecommendation {
  readonly bundleName: string;
  readonly items: readonly {
    readonly productId: ProductId;
    readonly productName: string;
    readonly quantity: number;
  }[];
  /** Empty when there is none. */
  readonly tractionSkuId: ProductId;
  /**
   * The second item of the pack, as tractionSkuId is the first.
   */
  readonly slowMoverSkuId: ProductId;
  readonly synergyReason: string;
  readonly financialImpactText: string;
  readonly finalPrice: Soles;
  /**
   * A percentage, not a fraction: 8 when products worth S/ 5.00 are sold for S/ 4.60.
   */
  readonly discountPct: number;
  /**
   * Share of the price, not of the cost: at S/ 4.60 with costs of S/ 3.50 it is 1.10 / 4.60, so
   * 23.9.
   */
  readonly projectedMarginPct: number;
  readonly occasion: BundleOccasion;
}

/** What is proposed when nobody words it better. */
export const toFallbackRecommendations = (
  candidates: readonly BundleCandidate[],
): SmartBundleRecommendation[] =>
  candidates.map((candidate) => {
    const { items, occasion, templateName, templateReason } = candidate;
    // Without the assistant, the price suggested by the calculation becomes the final one
    // unchanged.
    const { suggestedPromoPrice: finalPrice, discountPct, projectedMarginPct } = candidate;
    const { title, reason } = occasionTexts[occasion];
    // A template's name wins over the title of the occasion, giving for example Duo Estadio:
    // Gaseosa + Papas Lays.
    return {
      bundleName: `${templateName ?? title}: ${items.map(({ name }) => name).join(" + ")}`,
      items: recommendedItems(candidate),
      tractionSkuId: items[0]?.id ?? "",
      slowMoverSkuId: items[1]?.id ?? "",
      synergyReason: templateReason ?? reason,
      financialImpactText: impactText(projectedMarginPct, finalPrice),
      ...{ finalPrice, discountPct, projectedMarginPct, occasion },
    };
  });

/**
 * One unit of each product, in the candidate's order.
 */
export const recommendedItems = ({ items }: BundleCandidate): SmartBundleRecommendation["items"] =>
  items.map(({ id, name }) => ({ productId: id, productName: name, quantity: 1 }));

/**
 * For 18 and 4.27 it gives Margen proyectado del 18.0% con S/ 4.27.
 */
export const impactText = (marginPct: number, price: Soles): string =>
  `Margen proyectado del ${formatFixed(marginPct, 1)}% con S/ ${formatFixed(price, 2)}.`;

/**
 * Record makes the compiler ask for texts here as soon as an occasion is added to BundleOccasion.
 */
const occasionTexts: Readonly<
  Record<BundleOccasion, { readonly title: string; readonly reason: string }>
> = {
  FUTBOL_PARTIDOS: {
    title: "Pack Futbolero",
    reason: "Combinacion clasica para disfrutar partidos y eventos con piqueo salado o bebida.",
  },
  DESAYUNO_LONCHE: {
    title: "Duo Desayuno",
    reason: "Consumo matutino o lonche emparejando panaderia con acompanamiento compatible.",
  },
  FIN_DE_SEMANA: {
    title: "Fin de Semana",
    reason: "Formato para compartir en casa sabados y domingos.",
  },
  KIT_DE_USO: {
    title: "Kit",
    reason: "Productos que el cliente usa juntos en una sola compra.",
  },
  SOBRESTOCK: {
    title: "Pack Ahorro",
    reason:
      "Rotacion de producto estancado con producto de la misma linea asegurando rentabilidad.",
  },
};
