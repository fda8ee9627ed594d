import { isStocked } from "#catalog/menuItemRules";
import type { SmartBundleRecommendation } from "#combos/recommendations/bundleTextRules";
import type { Soles } from "#core/db/money/cents";
import {
  divideRounded,
  formatFixed,
  multiplyRounded,
  subtractRounded,
} from "#core/db/money/numbers";
import { divideSoles, multiplySoles } from "#core/db/money/soles";
import type { Product } from "#core/db/records/product";
import type { BusinessType } from "#core/db/records/tenant";
import { coveredTodayText } from "#goals/goalTextRules";
import { isRecord, numberIn, textIn } from "../answerFieldRules";
import { businessProfileLine } from "../businessProfileRules";
import type { GoalFigures } from "../context/assistantContextRules";
import { plainName } from "../context/salesHistoryRules";

/** With what a store can reach its goal. */
export interface CoachPlan extends CoachOffers {
  /** A model's; null where none gave any. */
  readonly advice: CoachAdvice | null;
}

export interface CoachOffers {
  readonly bundles: readonly CoachBundle[];
  readonly bestProducts: readonly HighMarginProduct[];
}

export interface CoachAdvice {
  readonly cashierPlans: readonly CashierPlan[];
  readonly executiveSummary: string;
}

export interface CashierPlan {
  readonly cashierName: string;
  readonly dailyQuotaAmount?: Soles | undefined;
  readonly combosTarget: readonly (SalesTarget & { readonly bundleName: string })[];
  readonly highMarginProductsTarget: readonly (SalesTarget & { readonly productName: string })[];
  readonly strategyTip?: string | undefined;
}

interface SalesTarget {
  readonly unitsToSell: number;
  readonly unitPrice?: Soles | undefined;
  readonly subtotal: Soles;
}

export interface CoachBundle {
  readonly name: string;
  readonly price: Soles;
}

export interface HighMarginProduct {
  readonly name: string;
  readonly price: Soles;
  readonly marginPct: number;
}

/** All that advice for today is made of. */
export interface CoachSituation extends CoachOffers {
  readonly goal: GoalFigures;
  readonly cashierNames: readonly string[];
  /** Of what is missing today, for each of them. */
  readonly quota: Soles;
}

export const coachSituation = (
  goal: GoalFigures,
  { bundles, bestProducts }: CoachOffers,
  cashierNames: readonly string[] = ["Cajero de Turno"],
): CoachSituation => ({
  ...{ goal, bundles, bestProducts, cashierNames },
  quota: divideSoles(goal.remainingToday, cashierNames.length),
});

export const coachOffers = (
  bundles: readonly SmartBundleRecommendation[],
  products: readonly Product[],
): CoachOffers => ({
  bundles: bundles.slice(0, 3).map(({ bundleName, finalPrice }) => {
    return { name: plainName(bundleName), price: finalPrice };
  }),
  bestProducts: highMarginProducts(products),
});

const enoughStock = 5;

export const highMarginProducts = (products: readonly Product[]): HighMarginProduct[] =>
  products
    .filter(
      (product) =>
        isStocked(product) &&
        product.price > 0 &&
        product.currentStock > enoughStock &&
        product.costPrice > 0,
    )
    .map(({ name, price, costPrice }) => {
      const margin = divideRounded(subtractRounded(price, costPrice, 4), price, 4);
      return { name: plainName(name), price, marginPct: multiplyRounded(margin, 100, 1) };
    })
    .filter(({ marginPct }) => marginPct > 0)
    .sort((a, b) => b.marginPct - a.marginPct)
    .slice(0, 3);

/** The plan of a fixed rule, for when no model has a better one. */
export function localAdvice({
  cashierNames,
  quota,
  bundles: [bundle],
  bestProducts: [product],
}: CoachSituation): CoachAdvice {
  const combosTarget = bundle && {
    bundleName: bundle.name,
    ...targetOf(bundle.price, bundleUnits(quota, bundle.price)),
  };
  const productTarget = product && {
    productName: product.name,
    ...targetOf(product.price, productUnits(quota, product.price)),
  };
  return {
    cashierPlans: cashierNames.map((cashierName) => ({
      cashierName,
      dailyQuotaAmount: quota,
      combosTarget: combosTarget ? [combosTarget] : [],
      highMarginProductsTarget: productTarget ? [productTarget] : [],
      strategyTip: localTip(bundle, product),
    })),
    executiveSummary:
      quota > 0
        ? `Plan táctico generado localmente: cada cajero requiere colocar S/ ${formatFixed(quota, 2)} en combos y productos clave para asegurar la meta diaria.`
        : coveredTodayText,
  };
}

const targetOf = (unitPrice: Soles, unitsToSell: number): SalesTarget => ({
  ...{ unitsToSell, unitPrice },
  subtotal: multiplySoles(unitPrice, unitsToSell),
});

/** Packs bring half of the quota. */
const bundleUnits = (quota: Soles, price: Soles): number =>
  price > 0 ? Math.max(1, Math.ceil(divideRounded(quota, price, 4) / 2)) : 0;

const mostProductUnits = 20;

/** The best product brings three tenths of it. */
const productUnits = (quota: Soles, price: Soles): number => {
  const units = Math.ceil(divideRounded(multiplyRounded(quota, 0.3, 4), price, 4));
  return Math.min(mostProductUnits, Math.max(1, units));
};

function localTip(bundle: CoachBundle | undefined, product: HighMarginProduct | undefined) {
  if (bundle) return `Ofrecer ${bundle.name} a cada cliente que lleve uno de sus productos.`;
  return product
    ? `Recomendar ${product.name} al cobrar: es el producto con mejor margen del catalogo.`
    : "Registrar el costo de los productos para que el coach sugiera los de mejor margen.";
}

// What a model is asked, and what it may answer

export function coachMessage(situation: CoachSituation, critical: readonly string[]): string {
  const { goal, cashierNames, quota, bundles, bestProducts } = situation;
  const [target, sold, missing, each] = [
    ...[goal.dailyPace, goal.soldToday, goal.remainingToday, quota],
  ].map((amount) => formatFixed(amount, 2));
  return `
Meta Diaria: S/ ${target}. Ventas Hoy: S/ ${sold}. Faltan S/ ${missing}.
Cajeros activos: ${cashierNames.join(", ")}. Cuota por cajero: S/ ${each}.
Combos disponibles: ${JSON.stringify(bundles)}.
Productos de mayor margen del catalogo: ${JSON.stringify(bestProducts)}.
Productos críticos sin stock a EVITAR: ${critical.join(", ") || "Ninguno"}.
Genera el plan de acción JSON exacto con la interfaz esperada.
`;
}

export const coachInstruction = (type: BusinessType | undefined): string => `
Eres el Asesor Táctico de Metas de Ventas de Zelto.
${businessProfileLine(type)}
Tu objetivo es calcular cuántos combos y productos de alto margen debe colocar cada cajero hoy para llegar al 100% de la meta.
REGLAS ESTRICTAS:
1. Jamás recomiendes productos agotados o críticos.
2. Prioriza los combos con margen protegido.
3. Usa SOLO nombres de combos y productos de las listas recibidas; jamás inventes productos. Si una lista viene vacía, deja ese arreglo vacío.
4. Cero emojis.
5. Devuelve ÚNICAMENTE un JSON con:
{ "cashierPlans": [{ "cashierName": string, "dailyQuotaAmount": number, "combosTarget": [{ "bundleName": string, "unitsToSell": number, "unitPrice": number, "subtotal": number }], "highMarginProductsTarget": [{ "productName": string, "unitsToSell": number, "unitPrice": number, "subtotal": number }], "strategyTip": string }], "executiveSummary": string }
`;

/** The advice in a model's answer, or in what this device kept of one. Null when there is none. */
export function readAdvice(answer: unknown): CoachAdvice | null {
  const { cashierPlans, executiveSummary } = Object(answer);
  const plans = listIn(cashierPlans).flatMap((plan): CashierPlan[] => {
    const cashierName = textIn(plan.cashierName);
    if (!cashierName) return [];
    return [
      {
        cashierName,
        dailyQuotaAmount: numberIn(plan.dailyQuotaAmount),
        combosTarget: listIn(plan.combosTarget).flatMap((entry) => {
          const bundleName = textIn(entry.bundleName);
          const target = readTarget(entry);
          return bundleName && target ? [{ bundleName, ...target }] : [];
        }),
        highMarginProductsTarget: listIn(plan.highMarginProductsTarget).flatMap((entry) => {
          const productName = textIn(entry.productName);
          const target = readTarget(entry);
          return productName && target ? [{ productName, ...target }] : [];
        }),
        strategyTip: textIn(plan.strategyTip),
      },
    ];
  });
  if (plans.length === 0) return null;
  return {
    cashierPlans: plans,
    executiveSummary:
      textIn(executiveSummary) ?? "Plan táctico para cumplimiento del 100% de la meta del día.",
  };
}

function readTarget(entry: Readonly<Record<string, unknown>>): SalesTarget | undefined {
  const unitsToSell = numberIn(entry.unitsToSell);
  const subtotal = numberIn(entry.subtotal);
  return unitsToSell === undefined || subtotal === undefined
    ? undefined
    : { unitsToSell, subtotal, unitPrice: numberIn(entry.unitPrice) };
}

const listIn = (value: unknown) => (Array.isArray(value) ? value.filter(isRecord) : []);

/** Nobody is asked to sell what the store doesn't have. */
export function onlyKnownNames(
  { cashierPlans, executiveSummary }: CoachAdvice,
  bundles: readonly CoachBundle[],
  products: readonly Pick<Product, "name">[],
): CoachAdvice {
  const bundleNames = new Set(bundles.map(({ name }) => comparable(name)));
  const productNames = new Set(products.map(({ name }) => comparable(name)));
  return {
    executiveSummary,
    cashierPlans: cashierPlans.map((plan) => ({
      ...plan,
      combosTarget: plan.combosTarget.filter(({ bundleName }) =>
        bundleNames.has(comparable(bundleName)),
      ),
      highMarginProductsTarget: plan.highMarginProductsTarget.filter(({ productName }) =>
        productNames.has(comparable(productName)),
      ),
    })),
  };
}

const comparable = (name: string): string => plainName(name).toLowerCase();
