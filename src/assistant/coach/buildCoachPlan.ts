import {
  estimateBundleInputs,
  findBundleCandidates,
} from "#combos/recommendations/bundleCandidateRules";
import { toFallbackRecommendations } from "#combos/recommendations/bundleTextRules";
import { limaDate } from "#core/calendar";
import type { Product } from "#core/db/records/product";
import type { BusinessType } from "#core/db/records/tenant";
import { readStoredJson, writeStored } from "#core/device/browserStorage";
import { inTurns } from "#core/inTurns";
import { monthOfDay } from "#goals/goalMonthRules";
import { salesTotal } from "#goals/monthSalesRules";
import type { LookedAtStore, SalesGoalService } from "#goals/salesGoalService";
import type { InventoryService } from "#stock/inventoryService";
import { goalFigures, stockFigures } from "../context/assistantContextRules";
import { parseJsonReply, requestAssistantReply } from "../requestAssistantReply";
import {
  type CoachAdvice,
  type CoachPlan,
  type CoachSituation,
  coachInstruction,
  coachMessage,
  coachSituation,
  localAdvice,
  onlyKnownNames,
  readAdvice,
} from "./coachPlanRules";

/** The store that the plan is for, and the one that asks. */
export interface CoachedStore extends LookedAtStore {
  readonly businessType: BusinessType | undefined;
  /** May whoever asks know what runs out? */
  readonly seesStock: boolean;
}

export interface CoachServices {
  readonly salesGoals: Pick<SalesGoalService, "getStoreGoal" | "getStoreSalesForMonth">;
  readonly inventory: Pick<InventoryService, "getProducts">;
}

const cashierNames = ["Cajero de Turno"];

/** What the store still has to sell today: as a model advises, or by a rule of ours where none answers. */
export async function buildCoachPlan(
  store: CoachedStore,
  { salesGoals, inventory }: CoachServices,
  ask: typeof requestAssistantReply = requestAssistantReply,
): Promise<CoachPlan> {
  const { storeId, businessType } = store;
  const today = limaDate(new Date());
  const month = monthOfDay(today);
  const [goal, sales, products] = await Promise.all([
    salesGoals.getStoreGoal(store, month),
    salesGoals.getStoreSalesForMonth(storeId, month),
    inventory.getProducts(storeId),
  ]);
  const ofToday = sales.filter(({ createdAt }) => limaDate(createdAt) === today);
  const situation = coachSituation(
    goalFigures(goal?.targetAmount, salesTotal(sales), today),
    salesTotal(ofToday),
    cashierNames,
    await proposeBundles(products, businessType),
    products,
  );
  const advice =
    readKept(store) ?? (await askForAdvice(store, situation, products, ask).catch(() => null));
  return {
    figures: situation.figures,
    ...(advice ? onlyKnownNames(advice, situation.bundles, products) : localAdvice(situation)),
  };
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
