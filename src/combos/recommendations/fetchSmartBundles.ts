import { parseJsonReply, requestAssistantReply } from "#assistant/requestAssistantReply";
import type { TenantId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { BusinessType } from "#core/db/records/tenant";
import { readStoredJson, removeStored, writeStored } from "#core/device/browserStorage";
import { inTurns } from "#core/inTurns";
import {
  bundleInstruction,
  bundleMessage,
  readAssistantBundles,
  readStoredBundles,
} from "./assistantBundleRules";
import {
  type BundleCandidate,
  estimateBundleInputs,
  findBundleCandidates,
} from "./bundleCandidateRules";
import { type SmartBundleRecommendation, toFallbackRecommendations } from "./bundleTextRules";

interface BundleRequest {
  readonly tenantId: TenantId;
  /** All products of the store. */
  readonly inventory: readonly Product[];
  /** Asks anew, also when there is an answer from before. */
  readonly forceRefresh: boolean;
  readonly businessType: BusinessType | undefined;
}

const longestKeptMs = 12 * 60 * 60 * 1000;

/** The packs to propose to a store: worded by the assistant, or by ourselves where it doesn't answer. */
export async function fetchSmartBundles(
  request: BundleRequest,
  ask: typeof requestAssistantReply = requestAssistantReply,
): Promise<readonly SmartBundleRecommendation[]> {
  const { tenantId, inventory, forceRefresh, businessType } = request;
  const key = `vendrix_ai_smart_bundles_v5_${tenantId}`; // already saved on devices
  if (forceRefresh) removeStored("localStorage", key);
  const kept = readKept(key);
  if (kept.length > 0) return kept;

  // A pack can't be part of another one.
  const inputs = estimateBundleInputs(inventory.filter(({ combo }) => !combo));
  const { candidatePairs } = await inTurns(findBundleCandidates(inputs, businessType));
  if (candidatePairs.length === 0) return [];

  const worded = await askForWording(request, candidatePairs, ask);
  const recommendations = worded.length > 0 ? worded : toFallbackRecommendations(candidatePairs);
  writeStored("localStorage", key, JSON.stringify({ timestamp: Date.now(), recommendations }));
  return recommendations;
}

function readKept(key: string): readonly SmartBundleRecommendation[] {
  const entry = Object(readStoredJson(key));
  const age = Date.now() - Number(entry.timestamp);
  const isFresh = age >= 0 && age < longestKeptMs; // a clock that was wrong must not keep it for ever
  return isFresh ? readStoredBundles(entry.recommendations) : [];
}

async function askForWording(
  { tenantId, businessType }: BundleRequest,
  candidates: readonly BundleCandidate[],
  ask: typeof requestAssistantReply,
): Promise<readonly SmartBundleRecommendation[]> {
  const message = bundleMessage(candidates, businessType);
  const instruction = bundleInstruction(businessType);
  const response = await ask(tenantId, message, instruction, []).catch(() => null);
  const answer = response?.ok ? parseJsonReply(response.body) : undefined;
  return readAssistantBundles(answer, candidates, businessType);
}
