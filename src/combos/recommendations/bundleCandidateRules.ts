import { isFoodBusiness } from "#assistant/businessProfileRules";
import type { Soles } from "#core/db/money/cents";
import { divideRounded, multiplyRounded, subtractRounded } from "#core/db/money/numbers";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { BusinessType } from "#core/db/records/tenant";
import { areKindsCompatible, type BundleKind, bundleKindOf, wordsOf } from "./bundleFamilyRules";
import { type BundlePrices, priceBundle } from "./bundlePriceRules";
import {
  type BundleOccasion,
  type BundleTemplate,
  bundleTemplatesFor,
} from "./bundleTemplateRules";

/** A product as the search for packs looks at it. */
export interface BundleInput {
  readonly id: ProductId;
  readonly name: string;
  readonly category: string;
  readonly price: Soles;
  readonly costPrice: Soles;
  readonly currentStock: number;
  /** Units sold a day. */
  readonly dailyVelocity: number;
  /** How long the stock lasts. */
  readonly daysOfInventory: number;
  readonly isNearExpiry?: boolean;
}

/** A pack that could be offered. */
export interface BundleCandidate extends BundlePrices {
  /** Two or three. */
  readonly items: readonly BundleInput[];
  readonly tractionProduct: BundleInput;
  readonly slowMoverProduct: BundleInput;
  readonly occasion: BundleOccasion;
  /** Missing for packs that only reduce what is overstocked. */
  readonly templateName?: string;
  readonly templateReason?: string;
}

export interface BundleSearch {
  readonly tractionProducts: readonly BundleInput[];
  readonly slowMoverProducts: readonly BundleInput[];
  readonly candidatePairs: readonly BundleCandidate[];
}

const bundlesPerOccasion = 3;

const occasionsInOrder: readonly BundleOccasion[] = [
  "SOBRESTOCK",
  "KIT_DE_USO",
  "FUTBOL_PARTIDOS",
  "FIN_DE_SEMANA",
  "DESAYUNO_LONCHE",
];

/** Guesses from the products alone how they sell: what there is much of is sold often. */
export const estimateBundleInputs = (products: readonly Product[]): BundleInput[] =>
  products.map(({ id, name, category, price, costPrice, currentStock }) => {
    const dailyVelocity = currentStock > 10 ? 4 : 0.4;
    return {
      ...{ id, name, category, price, currentStock, dailyVelocity },
      // Forms store 0 for a cost that nobody typed.
      costPrice: costPrice || multiplyRounded(price, 0.65, 2),
      daysOfInventory: currentStock / dailyVelocity,
    };
  });

/** An article with what is looked up again and again. */
interface Article {
  readonly input: BundleInput;
  readonly words: string;
  readonly kind: BundleKind;
}

/**
 * Finds packs that fit the business: by what is known to go together, and by pairing what sells well with what doesn't.
 * With thousands of products it takes a while, and yields wherever the screen may have its turn.
 */
export function* findBundleCandidates(
  inputs: readonly BundleInput[],
  businessType: BusinessType | undefined,
): Generator<void, BundleSearch> {
  const articles: Article[] = [];
  for (const input of inputs) {
    if (!(input.price > 0 && input.currentStock > 0)) continue;
    articles.push({ input, words: wordsOf(input.name), kind: bundleKindOf(input) });
    yield;
  }
  const traction = yield* findTraction(articles);
  const selling = new Set(traction);
  const slowMovers = articles.filter(
    (article) =>
      (article.input.daysOfInventory > 30 || article.input.isNearExpiry) && !selling.has(article),
  );

  const found = new FoundBundles();
  for (const template of bundleTemplatesFor(businessType)) {
    if (found.isFull(template.occasion)) continue;
    for (const items of itemsOfTemplate(template, articles)) {
      const { occasion, namePrefix: templateName, reason: templateReason } = template;
      found.add(items, occasion, { templateName, templateReason });
      if (found.isFull(occasion)) break;
    }
    yield;
  }
  for (const items of overstockPairs(traction, slowMovers, isFoodBusiness(businessType))) {
    if (found.isFull("SOBRESTOCK")) break;
    found.add(items, "SOBRESTOCK");
  }
  return {
    tractionProducts: traction.map(({ input }) => input),
    slowMoverProducts: slowMovers.map(({ input }) => input),
    candidatePairs: occasionsInOrder.flatMap((occasion) => found.of(occasion)),
  };
}

/** The quarter that sells best of what earns at least a fifth of its price. */
function* findTraction(articles: readonly Article[]): Generator<void, readonly Article[]> {
  const pool: Article[] = [];
  for (const article of articles) {
    const { price, costPrice, dailyVelocity } = article.input;
    const margin = divideRounded(subtractRounded(price, costPrice, 4), price, 6);
    if (margin >= 0.2 && dailyVelocity > 0) pool.push(article);
    yield;
  }
  return pool
    .sort((a, b) => b.input.dailyVelocity - a.input.dailyVelocity)
    .slice(0, Math.ceil(pool.length / 4));
}

/** What was found so far, each set of products once. */
class FoundBundles {
  readonly #keys = new Set<string>();
  readonly #byOccasion = new Map<BundleOccasion, BundleCandidate[]>();

  of(occasion: BundleOccasion): readonly BundleCandidate[] {
    return this.#byOccasion.get(occasion) ?? [];
  }

  isFull(occasion: BundleOccasion): boolean {
    return this.of(occasion).length >= bundlesPerOccasion;
  }

  add(
    articles: readonly [Article, Article, Article?],
    occasion: BundleOccasion,
    texts: Pick<BundleCandidate, "templateName" | "templateReason"> = {},
  ): void {
    const items = articles.flatMap((article) => article?.input ?? []);
    const key = items
      .map(({ id }) => id)
      .sort()
      .join(":");
    if (this.#keys.has(key)) return;
    this.#keys.add(key);
    const [{ input: tractionProduct }, { input: slowMoverProduct }] = articles;
    const candidate = { items, tractionProduct, slowMoverProduct, occasion, ...texts };
    const prices = priceBundle(items);
    this.#byOccasion.set(occasion, [...this.of(occasion), { ...candidate, ...prices }]);
  }
}

/**
 * Every combination that the template allows, in the order of the products. Whether two go together depends on their
 * kinds alone: it is asked once for each kind, however many products there are.
 */
function* itemsOfTemplate(
  { first, second, third, occasion }: BundleTemplate,
  articles: readonly Article[],
): Generator<[Article, Article, Article?]> {
  const named = (keywords: RegExp) => articles.filter(({ words }) => keywords.test(words));
  const seconds = named(second);
  const thirds = third ? named(third) : [];
  const isPairEnough = !third || occasion === "KIT_DE_USO";
  if (thirds.length === 0 && !isPairEnough) return;

  const partnersOf = rememberAnswers((kind: BundleKind) => {
    const thirdsFor = rememberAnswers((other: BundleKind) =>
      thirds.filter((c) => areKindsCompatible(c.kind, kind) && areKindsCompatible(c.kind, other)),
    );
    return seconds
      .filter((b) => areKindsCompatible(kind, b.kind))
      .map((b) => ({ b, choices: thirds.length > 0 ? thirdsFor(b.kind) : [undefined] }))
      .filter(({ choices }) => choices.length > 0);
  });
  for (const a of named(first)) {
    for (const { b, choices } of partnersOf(a.kind)) {
      if (a === b) continue;
      for (const c of choices) {
        if (c === undefined) yield [a, b];
        else if (c !== a && c !== b) yield [a, b, c];
      }
    }
  }
}

/** Where no food is sold, only what is of one category goes together. */
function* overstockPairs(
  traction: readonly Article[],
  slowMovers: readonly Article[],
  sellsFood: boolean,
): Generator<[Article, Article]> {
  const categoryOf = ({ input }: Article) => input.category.trim().toLowerCase();
  const ofKind = rememberAnswers((kind: BundleKind) =>
    slowMovers.filter((slow) => areKindsCompatible(kind, slow.kind)),
  );
  const ofCategory = rememberAnswers((category: string) =>
    category === "" ? [] : slowMovers.filter((slow) => categoryOf(slow) === category),
  );
  for (const article of traction) {
    const partners = sellsFood ? ofKind(article.kind) : ofCategory(categoryOf(article));
    for (const slow of partners) yield [article, slow];
  }
}

function rememberAnswers<Question, Answer>(answer: (question: Question) => Answer) {
  const known = new Map<Question, Answer>();
  return (question: Question): Answer => {
    const remembered = known.get(question) ?? answer(question);
    known.set(question, remembered);
    return remembered;
  };
}
