import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { AssistantResponse } from "#assistant/requestAssistantReply";
import { memoryStorage } from "../../../testing/memoryStorage";
import { testProduct } from "../../../testing/records";
import { fetchSmartBundles } from "./fetchSmartBundles";

/**
 * Together they sell for 5.00 and cost 3.50. The expected figures below follow from these two
 * sums.
 */
const inventory = [
  testProduct({ id: "soda", name: "Gaseosa", price: 3, costPrice: 2 }),
  testProduct({ id: "chips", name: "Papas Lays", price: 2, costPrice: 1.5 }),
];
/**
 * Has to match the key that fetchSmartBundles builds for the tenant "store". With a different
 * prefix the cases that store something would pass without their text being read.
 */
const key = "vendrix_ai_smart_bundles_v5_store";

// A new storage for each test; otherwise packs kept by one would answer the next, and ask would
// not be called.
beforeEach(() => vi.stubGlobal("localStorage", memoryStorage()));
afterEach(() => vi.unstubAllGlobals());

/**
 * The discount of 50 and the margin of 80 don't fit the price of 4.6, so a test can tell whether
 * they were copied or calculated.
 */
const element = {
  bundleName: "Tarde de gol",
  productIds: ["soda", "chips"],
  synergyReason: "Van juntas",
  financialImpactText: "Ganas bien",
  finalPrice: 4.6,
  discountPct: 50,
  projectedMarginPct: 80,
  occasion: "FUTBOL_PARTIDOS",
};

/**
 * Text is passed on as it is, for replies with something around the JSON; other values are encoded
 * first.
 */
const answer = (reply: unknown): AssistantResponse => ({
  ok: true,
  body: { reply: typeof reply === "string" ? reply : JSON.stringify(reply) },
});

function fetchWith(response: AssistantResponse | Error, changes = {}) {
  // Being async, it turns the throw into a rejected promise, which is what the catch behind ask
  // handles.
  const ask = vi.fn(async () => {
    if (response instanceof Error) throw response;
    return response;
  });
  const request = { tenantId: "store", inventory, forceRefresh: false, businessType: undefined };
  return { ask, bundles: fetchSmartBundles({ ...request, ...changes }, ask) };
}

// The reply comes in a fenced JSON block. Its texts and its price are kept, but the discount is (5
// - 4.6) / 5 = 8% and the margin (4.6 - 3.5) / 4.6 = 23.9%.
test("the assistant words the packs, and the figures are those of the price", async () => {
  const { bundles, ask } = fetchWith(answer(`\`\`\`json\n${JSON.stringify([element])}\n\`\`\``));
  expect(await bundles).toEqual([
    {
      bundleName: "Tarde de gol",
      items: [
        { productId: "soda", productName: "Gaseosa", quantity: 1 },
        { productId: "chips", productName: "Papas Lays", quantity: 1 },
      ],
      tractionSkuId: "soda",
      slowMoverSkuId: "chips",
      synergyReason: "Van juntas",
      financialImpactText: "Ganas bien",
      finalPrice: 4.6,
      discountPct: 8,
      projectedMarginPct: 23.9,
      occasion: "FUTBOL_PARTIDOS",
    },
  ]);
  // 4.27 is the floor that leaves a margin of 18%: (4.27 - 3.5) / 4.27.
  expect(ask).toHaveBeenCalledWith(
    "store",
    expect.stringContaining('"minSafePrice":4.27'),
    expect.stringContaining("Giro del negocio"),
    [],
  );
});

const ownName = "Duo Estadio: Gaseosa + Papas Lays";
// Replies that can't be used lead to our own wording, while a usable pack with a bad part has that
// part replaced. A price of 1 is raised to 4.27, and the impact text is then rewritten, since the
// assistant's spoke of another price.
test.each<[string, AssistantResponse | Error, object]>([
  ["prose around it", answer(`Claro: ${JSON.stringify([element])}`), { bundleName: ownName }],
  ["an error page", { ok: true, body: null }, { bundleName: ownName }],
  ["a refusal", { ...answer([element]), ok: false }, { bundleName: ownName }],
  ["silence", new Error("timeout"), { bundleName: ownName }],
  ["an empty list", answer([]), { bundleName: ownName }],
  ["things that are no packs", answer([null, 5, "x", {}]), { bundleName: ownName }],
  [
    "a price below the floor",
    answer([{ ...element, finalPrice: 1 }]),
    {
      finalPrice: 4.27,
      projectedMarginPct: 18,
      financialImpactText: "Margen proyectado del 18.0% con S/ 4.27.",
    },
  ],
  ["no usable price", answer([{ ...element, finalPrice: "barato" }]), { finalPrice: 4.27 }],
  [
    "texts and an occasion that are none",
    answer([{ ...element, bundleName: 7, synergyReason: {}, occasion: "NAVIDAD" }]),
    { bundleName: ownName, occasion: "FUTBOL_PARTIDOS" },
  ],
  [
    "products that the store doesn't have",
    answer([{ ...element, productIds: ["gone", 8] }]),
    { items: [{ productId: "gone", productName: "Producto", quantity: 1 }], finalPrice: 4.6 },
  ],
])("%s leaves packs that can be shown", async (_case, response, expected) => {
  const bundles = await fetchWith(response).bundles;
  expect(bundles).toHaveLength(1);
  expect(bundles[0]).toMatchObject(expected);
});

test("a second look within twelve hours asks nobody", async () => {
  // Just the date is faked, so real timers still run while the test awaits.
  vi.useFakeTimers({ now: new Date("2026-03-10T08:00:00Z"), toFake: ["Date"] });
  // Packs worded by ourselves are kept too: at 19:59, after 11 hours and 59 minutes, they come
  // back although the assistant would now answer.
  const first = await fetchWith(new Error("offline")).bundles;
  const look = async (time: string, changes = {}) => {
    vi.setSystemTime(new Date(time));
    const { ask, bundles } = fetchWith(answer([element]), changes);
    return { bundles: await bundles, calls: ask.mock.calls };
  };
  const second = await look("2026-03-10T19:59:00Z");
  expect([second.bundles, second.calls.length]).toEqual([first, 0]);
  expect((await look("2026-03-10T19:59:00Z", { tenantId: "branch" })).calls).toHaveLength(1);
  // This refresh saves anew at 19:59, so the next look, at 08:00, comes 12 hours and 1 minute
  // later and finds the entry too old. The order of these looks matters.
  expect((await look("2026-03-10T19:59:00Z", { forceRefresh: true })).calls).toHaveLength(1);
  expect((await look("2026-03-11T08:00:00Z")).calls).toHaveLength(1);
  expect((await look("2026-03-09T08:00:00Z")).calls).toHaveLength(1); // the clock was wrong
  vi.useRealTimers();
});

// The first two have no timestamp, so their age is NaN and fails both comparisons. The last two
// are fresh but hold no pack that can be read.
test.each([
  ["no JSON", "{"],
  ["nothing", "null"],
  ["an empty list", JSON.stringify({ timestamp: Date.now(), recommendations: [] })],
  ["half a pack", JSON.stringify({ timestamp: Date.now(), recommendations: [{ items: [{}] }] })],
])("a device that kept %s asks again", async (_case, stored) => {
  localStorage.setItem(key, stored);
  const { ask, bundles } = fetchWith(answer([element]));
  expect(await bundles).toHaveLength(1);
  expect(ask).toHaveBeenCalledOnce();
});

test("without a possible pack nobody is asked and nothing is kept", async () => {
  // Leaves the chips alone, and one product makes no pack.
  const { ask, bundles } = fetchWith(answer([element]), { inventory: inventory.slice(1) });
  expect(await bundles).toEqual([]);
  expect(ask).not.toHaveBeenCalled();
  expect(localStorage.getItem(key)).toBeNull();
});

test("a hardware store sees kits and never food, whatever is answered", async () => {
  // The ids are those in the reply, so its products are found and its football occasion is what
  // must give way.
  const kit = [
    testProduct({ id: "soda", name: "Pintura" }),
    testProduct({ id: "chips", name: "Brocha" }),
  ];
  const changes = { inventory: kit, businessType: "FERRETERIA" };
  expect(await fetchWith(answer([element]), changes).bundles).toMatchObject([
    { occasion: "KIT_DE_USO" },
  ]);
});
