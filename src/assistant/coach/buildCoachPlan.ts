import {
  estimateBundleInputs,
  findBundleCandidates,
} from "#combos/recommendations/bundleCandidateRules";
import { toFallbackRecommendations } from "#combos/recommendations/bundleTextRules";
import type { Product } from "#core/db/records/product";
import type { BusinessType } from "#core/db/records/tenant";
import { readStoredJson, writeStored } from "#core/device/browserStorage";
import { inTurns } from "#core/inTurns";
import type { LookedAtStore } from "#goals/salesGoalService";
import type { InventoryService } from "#stock/inventoryService";
import { type GoalFigures, stockFigures } from "../context/assistantContextRules";
import { parseJsonReply, requestAssistantReply } from "../requestAssistantReply";
import {
  type CoachAdvice,
  type CoachPlan,
  type CoachSituation,
  coachInstruction,
  coachMessage,
  coachOffers,
  coachSituation,
  onlyKnownNames,
  readAdvice,
} from "./coachPlanRules";

/** The store that the plan is for, and the one that asks. */
export interface CoachedStore extends LookedAtStore {
  readonly businessType: BusinessType | undefined;
  /** May whoever asks know what runs out? */
  readonly seesStock: boolean;
}

/** With what the store reaches today's part of its goal, and what a model advises where one answers. */
export async function buildCoachPlan(
  store: CoachedStore,
  goal: GoalFigures,
  inventory: Pick<InventoryService, "getProducts">,
  ask: typeof requestAssistantReply = requestAssistantReply,
): Promise<CoachPlan> {
  const products = await inventory.getProducts(store.storeId);
  const offers = coachOffers(await proposeBundles(products, store.businessType), products);
  const situation = coachSituation(goal, offers);
  const advice =
    readKept(store) ?? (await askForAdvice(store, situation, products, ask).catch(() => null));
  return { ...offers, advice: advice && onlyKnownNames(advice, offers.bundles, products) };
}

async function proposeBundles(products: readonly Product[], type: BusinessType | undefined) {
  const inputs = estimateBundleInputs(products.filter(({ combo }) => !combo));
  const { candidatePairs } = await inTurns(findBundleCandidates(inputs, type));
  return toFallbackRecommendations(candidatePairs);
}

async function askForAdvice(
  store: CoachedStore,
  situation: CoachSituation,
  products: readonly Product[],
  ask: typeof requestAssistantReply,
): Promise<CoachAdvice | null> {
  const { currentStoreId, businessType, seesStock } = store;
  // What runs out is in none of the lists either way.
  const critical = seesStock ? stockFigures(products).critical : ["No disponible"];
  const message = coachMessage(situation, critical);
  const { body } = await ask(currentStoreId, message, coachInstruction(businessType), []);
  const advice = readAdvice(parseJsonReply(body));
  if (advice) {
    writeStored("localStorage", keyOf(store), JSON.stringify({ timestamp: Date.now(), advice }));
  }
  return advice;
}

const longestKeptMs = 30 * 60 * 1000;

/** Already saved on devices under this name. */
const keyOf = ({ currentStoreId, storeId, businessType }: CoachedStore): string =>
  `vendrix_ai_sales_goals_advice_v2_${currentStoreId}_${storeId}_${businessType ?? "GENERAL"}`;

function readKept(store: CoachedStore): CoachAdvice | null {
  const { timestamp, advice } = Object(readStoredJson(keyOf(store)));
  const age = Date.now() - Number(timestamp);
  return age >= 0 && age < longestKeptMs ? readAdvice(advice) : null;
}
