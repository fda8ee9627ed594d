/*
 * Asks a language model to choose among packs that were already calculated, and turns its answer
 * back into recommendations. The instruction and the message go out as text; the answer comes back
 * as unknown data, is matched to a candidate by product ids, and gets its price and figures
 * checked against that candidate. A separate check filters what the device kept. No state is held
 * here, so whoever reads an answer must pass in the candidates and business type that went into
 * the message.
 */
import { isRecord, numberIn, textIn } from "#assistant/answerFieldRules";
import { businessProfileLine, isFoodBusiness } from "#assistant/businessProfileRules";
import { roundTo } from "#core/db/money/numbers";
import type { BusinessType } from "#core/db/records/tenant";
import type { BundleCandidate } from "./bundleCandidateRules";
import { occasionsFor } from "./bundleOccasionRules";
import { figuresAtPrice } from "./bundlePriceRules";
import type { BundleOccasion } from "./bundleTemplateRules";
import {
  impactText,
  recommendedItems,
  type SmartBundleRecommendation,
  toFallbackRecommendations,
} from "./bundleTextRules";

/**
 * The rules are numbered after those of the trade are spread in, so the count has no gaps: six for
 * a food business, four for others. The 18% is typed into the text and has to follow
 * bundleMarginFloor, which is 0.18.
 */
export function bundleInstruction(type: BusinessType | undefined): string {
  const ofTrade = isFoodBusiness(type)
    ? [
        "Nunca combines productos de limpieza o higiene con alimentos o bebidas.",
        "Nunca combines alcohol con dulces o galletas.",
        "Nunca combines pan con galletas dulces.",
      ]
    : ["Usa solo las ocasiones SOBRESTOCK o KIT_DE_USO."];
  const rules = [
    "No es obligatorio dar 3 combos por tema: solo combos con uso o consumo conjunto real, de 0 a 3 por tema.",
    "Se permiten combos de 2 o 3 productos que los clientes de este giro compran juntos.",
    ...ofTrade,
    "Margen minimo 18% (finalPrice mayor o igual a minSafePrice) y sin emojis.",
  ];
  return [
    "Eres el experto en diseno de promociones de Zelto en Peru.",
    businessProfileLine(type),
    "REGLAS OBLIGATORIAS:",
    ...rules.map((rule, index) => `${index + 1}. ${rule}`),
  ].join("\n");
}

export function bundleMessage(
  candidates: readonly BundleCandidate[],
  type: BusinessType | undefined,
): string {
  const summaries = candidates.map((candidate) => ({
    productIds: candidate.items.map(({ id }) => id),
    productNames: candidate.items.map(({ name }) => name),
    minSafePrice: candidate.minSafeBundlePrice,
    suggestedPrice: candidate.suggestedPromoPrice,
    marginPct: candidate.projectedMarginPct,
    occasion: candidate.occasion,
  }));
  // These names must agree with what occasionsFor allows for the same type. readOccasion ignores a
  // name that isn't allowed, and the pack then takes the candidate's occasion.
  const occasions = isFoodBusiness(type)
    ? '"SOBRESTOCK"|"KIT_DE_USO"|"FIN_DE_SEMANA"|"FUTBOL_PARTIDOS"|"DESAYUNO_LONCHE"'
    : '"SOBRESTOCK"|"KIT_DE_USO"';
  return [
    "Elige solo los combos con logica real entre estos candidatos evaluados:",
    JSON.stringify(summaries),
    "Devuelve JSON exacto:",
    `[{"bundleName": "texto", "productIds": ["id"], "synergyReason": "texto", "financialImpactText": "texto", "finalPrice": 0, "discountPct": 0, "projectedMarginPct": 0, "occasion": ${occasions}}]`,
  ].join("\n");
}

/** What a model answered, made fit to be shown and sold: it comes from outside, and may hold anything. */
export const readAssistantBundles = (
  answer: unknown,
  candidates: readonly BundleCandidate[],
  type: BusinessType | undefined,
): SmartBundleRecommendation[] =>
  Array.isArray(answer)
    ? answer.filter(isRecord).flatMap((element) => readElement(element, candidates, type))
    : [];

/**
 * Gives a list of one pack or of none, so that flatMap drops an unusable element and keeps the
 * others.
 */
function readElement(
  element: Readonly<Record<string, unknown>>,
  candidates: readonly BundleCandidate[],
  type: BusinessType | undefined,
): SmartBundleRecommendation[] {
  const { productIds, tractionSkuId, slowMoverSkuId } = element;
  const named: readonly unknown[] = Array.isArray(productIds)
    ? productIds
    : [tractionSkuId, slowMoverSkuId];
  const ids = named.filter((id): id is string => typeof id === "string" && id !== "");
  // The first candidate whose products are all named wins, and extra ids don't prevent a match:
  // ids a, b and c find the pack of a and b, which is then shown with those two items.
  const candidate = candidates.find(({ items }) => items.every(({ id }) => ids.includes(id)));
  const [own] = toFallbackRecommendations(candidate ? [candidate] : []);

  const askedPrice = numberIn(element.finalPrice);
  // A zero or negative price gives way to the candidate's own. A tiny one such as 0.004 rounds to
  // 0 and is dropped by the next check.
  const price = askedPrice && askedPrice > 0 ? roundTo(askedPrice, 2) : own?.finalPrice;
  if (!price) return []; // nobody knows what it costs
  // A price under the candidate's floor is raised, not refused: 3.99 with a floor of 4.27 becomes
  // 4.27. The figures have to come after this step, since they describe the final price.
  const finalPrice = Math.max(price, candidate?.minSafeBundlePrice ?? 0);
  const figures = candidate
    ? figuresAtPrice(candidate, finalPrice)
    : {
        discountPct: numberIn(element.discountPct) ?? 0,
        projectedMarginPct: numberIn(element.projectedMarginPct) ?? 0,
      };
  const ownImpact = impactText(figures.projectedMarginPct, finalPrice);
  return [
    {
      bundleName: textIn(element.bundleName) ?? own?.bundleName ?? "Pack",
      items: candidate
        ? recommendedItems(candidate)
        : ids.map((productId) => ({ productId, productName: "Producto", quantity: 1 })),
      tractionSkuId: ids[0] ?? "",
      slowMoverSkuId: ids[1] ?? ids[0] ?? "",
      synergyReason: textIn(element.synergyReason) ?? own?.synergyReason ?? "",
      // Its sentence names a price: with another one on the card it would be wrong.
      financialImpactText:
        (finalPrice === askedPrice && textIn(element.financialImpactText)) || ownImpact,
      finalPrice,
      ...figures,
      occasion: readOccasion(element.occasion, type) ?? candidate?.occasion ?? "SOBRESTOCK",
    },
  ];
}

/** One that this business may see. */
const readOccasion = (value: unknown, type: BusinessType | undefined): BundleOccasion | undefined =>
  occasionsFor(type).find(({ id }) => id === value)?.id;

/** What this device kept, as long as it can still be shown. Another version may have written it. */
export const readStoredBundles = (stored: unknown): SmartBundleRecommendation[] =>
  Array.isArray(stored) ? stored.filter(isRecommendation) : [];

/**
 * An empty item list passes, because "every" holds for an empty array; formOfRecommendation then
 * builds the components from the two product ids. Number.isFinite turns down strings and null
 * without converting them.
 */
const isRecommendation = (value: unknown): value is SmartBundleRecommendation =>
  isRecord(value) &&
  ["bundleName", "tractionSkuId", "slowMoverSkuId", "synergyReason", "financialImpactText"].every(
    (field) => typeof value[field] === "string",
  ) &&
  ["finalPrice", "discountPct", "projectedMarginPct"].every((field) =>
    Number.isFinite(value[field]),
  ) &&
  Array.isArray(value.items) &&
  value.items.every(
    (item) =>
      isRecord(item) &&
      typeof item.productId === "string" &&
      typeof item.productName === "string" &&
      Number.isInteger(item.quantity),
  );
