import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { memoryStorage } from "../../../testing/memoryStorage";
import { testProduct } from "../../../testing/records";
import { type GoalFigures, goalFigures } from "../context/assistantContextRules";
import type { AssistantResponse } from "../requestAssistantReply";
import { buildCoachPlan } from "./buildCoachPlan";
import { coachOffers, coachSituation, highMarginProducts, localAdvice } from "./coachPlanRules";

beforeEach(() => {
  vi.stubGlobal("localStorage", memoryStorage());
  vi.useFakeTimers({ now: new Date("2026-07-30T17:00:00Z"), toFake: ["Date"] });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

const products = [
  testProduct({ id: "coffee", name: "Café", price: 4, costPrice: 1, currentStock: 6 }),
  testProduct({ id: "tea", name: "Té", price: 4, costPrice: 0.5, currentStock: 5 }),
  testProduct({ id: "milk", name: "Leche", price: 5, costPrice: 4, currentStock: 9 }),
  testProduct({ id: "gift", name: "Regalo", price: 5, costPrice: 0, currentStock: 9 }),
];

const inventory = { getProducts: async () => products };

/** 150 are missing today. */
const goal = goalFigures(
  1_000,
  { month: { year: 2026, month: 7 }, sold: 650, soldToday: 50 },
  "2026-07-30",
) as GoalFigures;

const store = {
  currentStoreId: "store",
  storeId: "branch",
  businessType: undefined,
  seesStock: true,
};

const plan = {
  cashierName: "Rosa",
  dailyQuotaAmount: 150,
  combosTarget: [{ bundleName: "Combo inventado", unitsToSell: 1, unitPrice: 1, subtotal: 1 }],
  highMarginProductsTarget: [
    { productName: " LECHE ", unitsToSell: 3, unitPrice: 5, subtotal: 15 },
    { productName: "Té", unitsToSell: "muchos", subtotal: 15 },
  ],
  strategyTip: { html: "<b>" },
};

const replying = (reply: unknown) =>
  vi.fn(
    async (): Promise<AssistantResponse> => ({
      ok: true,
      body: { reply: `\`\`\`json\n${JSON.stringify(reply)}\n\`\`\`` },
    }),
  );

test("a model's plan loses what the store doesn't have and what is no number", async () => {
  const ask = replying({ cashierPlans: [plan, "x", { cashierName: 7 }], executiveSummary: "Hoy" });
  expect((await buildCoachPlan(store, goal, inventory, ask)).advice).toEqual({
    executiveSummary: "Hoy",
    cashierPlans: [
      {
        ...{ cashierName: "Rosa", dailyQuotaAmount: 150, combosTarget: [], strategyTip: undefined },
        highMarginProductsTarget: [
          { productName: " LECHE ", unitsToSell: 3, unitPrice: 5, subtotal: 15 },
        ],
      },
    ],
  });
});

test("it is asked for once in half an hour, for each store", async () => {
  const ask = replying({ cashierPlans: [plan] });
  await buildCoachPlan(store, goal, inventory, ask);
  vi.setSystemTime(Date.now() + 1_799_999);
  await buildCoachPlan(store, goal, inventory, ask);
  expect(ask).toHaveBeenCalledTimes(1);
  await buildCoachPlan({ ...store, storeId: "store" }, goal, inventory, ask);
  vi.setSystemTime(Date.now() + 1);
  await buildCoachPlan(store, goal, inventory, ask);
  expect(ask).toHaveBeenCalledTimes(3);
});

test.for([
  [true, "EVITAR: Té (5 UND)."],
  [false, "EVITAR: No disponible."],
] as const)(
  "the model learns what runs out if whoever asks may know it: %j",
  async ([seesStock, said]) => {
    const ask = replying({ cashierPlans: [plan] });
    await buildCoachPlan({ ...store, seesStock }, goal, inventory, ask);
    expect(ask).toHaveBeenCalledWith("store", expect.stringContaining(said), expect.anything(), []);
  },
);

test.for<[string, () => Promise<AssistantResponse>]>([
  ["no connection", () => Promise.reject(new TypeError("Failed to fetch"))],
  ["a page", async () => ({ ok: true, body: null })],
  ["no plan", async () => ({ ok: true, body: { reply: '{"cashierPlans":"x"}' } })],
])("with %s the plan is our own, and isn't kept", async ([, ask]) => {
  const asked = vi.fn(ask);
  const built = await buildCoachPlan(store, goal, inventory, asked);
  expect(built.advice).toBeNull();
  const own = localAdvice(coachSituation(goal, built));
  expect(own.executiveSummary).toContain("S/ 150.00");
  expect(own.cashierPlans[0]).toMatchObject({ cashierName: "Cajero de Turno" });
  await buildCoachPlan(store, goal, inventory, asked);
  expect(asked).toHaveBeenCalledTimes(2);
});

test("only what is in stock and has a cost can have the best margin", () => {
  expect(highMarginProducts(products)).toEqual([
    { name: "Café", price: 4, marginPct: 75 },
    { name: "Leche", price: 5, marginPct: 20 },
  ]);
});

test("nobody is asked to sell S/ 0.00", () => {
  const { executiveSummary } = localAdvice(
    coachSituation({ ...goal, remainingToday: 0 }, coachOffers([], [])),
  );
  expect(executiveSummary).toBe("La cuota de hoy ya está cubierta.");
});

const adviceFor = (
  remainingToday: number,
  cashiers: number,
  bundlePrice?: number,
  price?: number,
) => {
  const offers = coachOffers(
    bundlePrice ? [{ bundleName: "Dúo", finalPrice: bundlePrice } as never] : [],
    price ? [testProduct({ price, costPrice: price / 2, currentStock: 50 })] : [],
  );
  const names = Array.from({ length: cashiers }, () => "Rosa");
  return localAdvice(coachSituation({ ...goal, remainingToday }, offers, names)).cashierPlans[0];
};

test.for([
  [adviceFor(150, 1, 12.5, 4), 150, [6, 75], [12, 48]],
  [adviceFor(0, 1, 12.5, 4), 0, [1, 12.5], [1, 4]],
  [adviceFor(2_000, 1, undefined, 1), 2_000, [], [20, 20]],
  [adviceFor(100, 3), 33.33, [], []],
] as const)("each cashier's share %#", ([own, quota, combo, product]) => {
  const amounts = (targets: readonly { unitsToSell: number; subtotal: number }[] = []) =>
    targets.flatMap(({ unitsToSell, subtotal }) => [unitsToSell, subtotal]);
  expect(own?.dailyQuotaAmount).toBe(quota);
  expect(amounts(own?.combosTarget)).toEqual(combo);
  expect(amounts(own?.highMarginProductsTarget)).toEqual(product);
});
