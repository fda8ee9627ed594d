import { compareTexts } from "#catalog/nameRules";
import type { SupplierProductAlias } from "#core/db/records/invoiceScan";
import { isPrintedCode } from "#stock/productImportRules";
import type { CheckedInvoiceLine } from "../checks/scannedInvoiceRules";
import { type CatalogIndex, scoreItems, textForm } from "./catalogIndexRules";
import { type CatalogItem, catalogItemKey } from "./catalogItemRules";
import { normalizeInvoiceText } from "./invoiceTextRules";
import {
  type CostBreakdown,
  learnedPresentation,
  lineCostBreakdown,
  type Presentation,
  presentationForLine,
} from "./presentationRules";
import { supplierKey, wildcardSupplier } from "./supplierAliasRules";

export interface MatchCandidate {
  readonly item: CatalogItem;
  /** 0 to 100 */
  readonly score: number;
  readonly source: "NAME" | "BARCODE" | "ALIAS" | "ALIAS_OTHER_SUPPLIER";
  readonly presentation: Presentation;
}

export interface LineMatch {
  /** SAFE: `selected` is what came. PROPOSED: it is one of the candidates. NONE: somebody has to look for it. */
  readonly state: "SAFE" | "PROPOSED" | "NONE";
  readonly selected: MatchCandidate | null;
  /** At most three, the best first. */
  readonly candidates: readonly MatchCandidate[];
  /** The learned name that found it. */
  readonly aliasId: string | null;
  readonly cost: CostBreakdown;
}

/** The names that the store has learned, by printed text. */
export type KnownAliases = ReadonlyMap<string, readonly SupplierProductAlias[]>;

const safeScore = 80;
const proposedScore = 50;
const lowestScore = 25;
const otherSupplierScore = 85;
/** Two that are this close can't be told apart. */
const ambiguityMargin = 5;
const mostCandidates = 3;

/** What of the store is meant by a printed line. */
export function matchInvoiceLine(
  line: CheckedInvoiceLine,
  supplierRuc: string,
  index: CatalogIndex,
  aliases: KnownAliases,
): LineMatch {
  const named = searchCatalog(index, [line.description, line.normalizedDescription]).map(
    ([item, score]): MatchCandidate => ({
      item,
      score,
      source: "NAME",
      presentation: presentationForLine(item, line),
    }),
  );
  const strong = byCode(line, index, named) ?? byAlias(line, supplierRuc, index, aliases);
  const candidates = strong
    ? [strong.candidate, ...named.filter(({ item }) => item !== strong.candidate.item)]
    : named;
  const state = strong ? "SAFE" : stateOf(named);
  const selected = (state === "SAFE" && candidates[0]) || null;
  return {
    state,
    selected,
    candidates: candidates.slice(0, mostCandidates),
    aliasId: strong?.aliasId ?? null,
    cost: lineCostBreakdown(line, selected?.presentation.unitsPerPack ?? 1),
  };
}

function stateOf([best, second]: readonly MatchCandidate[]): LineMatch["state"] {
  if (!best || best.score < proposedScore) return "NONE";
  const isAmbiguous = second !== undefined && best.score - second.score <= ambiguityMargin;
  return best.score >= safeScore && !isAmbiguous ? "SAFE" : "PROPOSED";
}

/** The items whose names are most like one of the texts, the best first. */
function searchCatalog(
  index: CatalogIndex,
  texts: readonly string[],
): [item: CatalogItem, score: number][] {
  const best = new Map<CatalogItem, number>();
  for (const text of new Set(texts.filter((text) => text.trim()))) {
    for (const [item, score] of scoreItems(textForm(text), index)) {
      if (score >= lowestScore && score > (best.get(item) ?? 0)) best.set(item, score);
    }
  }
  return [...best]
    .sort(([a, ofA], [b, ofB]) => ofB - ofA || compareTexts(a.name, b.name))
    .slice(0, mostCandidates + 1);
}

interface StrongMatch {
  readonly candidate: MatchCandidate;
  readonly aliasId?: string;
}

/** Short codes each supplier gives as he likes: with one of them the name must be alike, too. */
function byCode(
  line: CheckedInvoiceLine,
  index: CatalogIndex,
  named: readonly MatchCandidate[],
): StrongMatch | undefined {
  const code = line.code.trim();
  const item = index.byBarcode.get(code);
  const isAlike = named.some((other) => other.item === item && other.score >= proposedScore);
  if (!item || !(isPrintedCode(code) || isAlike)) return undefined;
  const presentation = presentationForLine(item, line);
  return { candidate: { item, score: 100, source: "BARCODE", presentation } };
}

/** The supplier's own name for it, else the one that others use most. */
function byAlias(
  line: CheckedInvoiceLine,
  supplierRuc: string,
  index: CatalogIndex,
  aliases: KnownAliases,
): StrongMatch | undefined {
  const ofText = aliases.get(normalizeInvoiceText(line.description)) ?? [];
  const supplier = supplierKey(supplierRuc);
  const own =
    supplier === wildcardSupplier
      ? undefined
      : ofText.find((alias) => alias.supplierRuc === supplier);
  const alias = own ?? [...ofText].sort(mostUsedFirst)[0];
  const item = alias && index.byKey.get(aliasItemKey(alias));
  if (!item) return undefined;
  return {
    candidate: {
      item,
      score: own ? 100 : otherSupplierScore,
      source: own ? "ALIAS" : "ALIAS_OTHER_SUPPLIER",
      presentation: learnedPresentation(item, line, alias),
    },
    aliasId: alias.id,
  };
}

const mostUsedFirst = (a: SupplierProductAlias, b: SupplierProductAlias): number =>
  b.timesUsed - a.timesUsed || (a.lastUsedAt < b.lastUsedAt ? 1 : -1);

const aliasItemKey = ({ itemType, itemId }: SupplierProductAlias): string =>
  catalogItemKey({ itemType, id: itemId });

/** Names of what the store doesn't have any more are of no use: they go with the next delivery. */
export function sortAliases(
  aliases: readonly SupplierProductAlias[],
  index: CatalogIndex,
): { readonly known: KnownAliases; readonly staleAliasIds: readonly string[] } {
  const known = new Map<string, SupplierProductAlias[]>();
  const staleAliasIds: string[] = [];
  for (const alias of aliases) {
    const ofText = known.get(alias.normalizedText) ?? [];
    if (!index.byKey.has(aliasItemKey(alias))) staleAliasIds.push(alias.id);
    else known.set(alias.normalizedText, [...ofText, alias]);
  }
  return { known, staleAliasIds };
}
