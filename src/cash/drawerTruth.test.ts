import { beforeEach, expect, test, vi } from "vitest";
import type { CashShift } from "#core/db/records/cashShift";
import type { Currency } from "#core/db/records/sale";
import { testStoreId, testTenant, testUser } from "../../testing/records";
import { openTestTill } from "../../testing/testTill";
import { withTrueOpenings } from "./audit/trueOpeningRules";
import { buildOpenShift, openingDifferences, unheldOpening } from "./openingRules";
import { loadBetweenShifts } from "./refundDrawer";

// People open, fill, empty and close three registers in an order that a seed decides, and now and then carry money from one
// to the next. Beside the books stands what really lies in each. A longer look, with new seeds:
// SIMULATIONS=250 SEED=1000 npx vitest run drawerTruth
const { SIMULATIONS = "4", SEED = "97" } = process.env;
const seeds = Array.from({ length: Number(SIMULATIONS) }, (_, index) => Number(SEED) + index);

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-07-01T13:00:00Z") });
  return () => vi.useRealTimers();
});

test.each(seeds)("each register holds what the books say, seed %i", async (seed) => {
  const below = randomNumbers(seed);
  const { db, shifts } = openTestTill();
  await db.tenants.add(testTenant());
  await db.users.add(testUser({ id: "boss", name: "Elena Rojas", role: "ADMIN" }));
  const ofStore = { tenantId: testStoreId } as const;
  const people = ["rosa", "diego", "luis"];
  const drawers = ["till-1", "till-2", "till-3"].map(
    (terminalId): Drawer => ({
      terminalId,
      shift: null,
      holds: nothing,
    }),
  );
  const log: string[] = [];

  /** Refused where the fund would have to be explained. */
  async function open(drawer: Drawer, cashierId: string): Promise<void> {
    const { terminalId, holds } = drawer;
    log.push(`${cashierId} opens ${terminalId} with ${textOf(holds)}`);
    const cashier = { cashierId, cashierName: cashierId, cashierRole: "CASHIER" } as const;
    const fund = { initialCash: holds.PEN, initialCashUSD: holds.USD };
    drawer.shift = await shifts.openShift({ ...ofStore, ...cashier, ...fund, terminalId });
  }

  async function close(drawer: Drawer, shift: CashShift): Promise<void> {
    const { terminalId, holds } = drawer;
    log.push(`${shift.cashierId} closes ${terminalId} with ${textOf(holds)}`);
    const count = { actualCash: holds.PEN, actualCashUSD: holds.USD, denominations: null };
    const closed = await shifts.closeShift(shift, { ...count, actualYape: null, actualCard: null });
    expect(closed).toMatchObject({ difference: 0, differenceUSD: 0 });
    drawer.shift = null;
  }

  async function move(drawer: Drawer): Promise<void> {
    const currency = below(3) === 0 ? "USD" : "PEN";
    const inDrawer = drawer.holds[currency];
    const isDeposit = inDrawer < 1 || below(2) === 0;
    const coins = 1 + below(isDeposit ? 9_999 : Math.round(inDrawer * 10));
    const moved = isDeposit ? coins : -coins;
    const where = `${drawer.terminalId}${drawer.shift ? "" : ", which is closed"}`;
    log.push(`${moved / 10} ${currency} into ${where}`);
    await shifts.executeCashMovement({
      ...{ ...ofStore, cashierId: "boss", cashierName: "Elena Rojas", cashierRole: "ADMIN" },
      shift: drawer.shift && ((await db.cashShifts.get(drawer.shift.id)) ?? null),
      terminalId: drawer.terminalId,
      ...(isDeposit
        ? { type: "IN", reason: "INGRESO_EXTRA" }
        : { type: "OUT", reason: "RETIRO_SEGURIDAD" }),
      ...(currency === "USD" ? { numAmount: 0, amountUSD: coins / 10 } : { numAmount: coins / 10 }),
      notes: "",
    });
    put(drawer, { ...nothing, [currency]: moved / 10 });
  }

  /** Somebody who is new brings the fund with which he was hired. */
  async function hire(drawer: Drawer): Promise<void> {
    const cashierId = `hired-${people.length}`;
    const initialCash = (1 + below(999)) / 10;
    const cashier = { cashierId, cashierName: cashierId, cashierRole: "CASHIER" } as const;
    const fund = { ...ofStore, ...cashier, initialCash };
    const hiredAt = new Date().toISOString();
    await db.cashShifts.add(buildOpenShift(fund, unheldOpening, `fund-${cashierId}`, hiredAt));
    people.unshift(cashierId);
    put(drawer, { PEN: initialCash, USD: 0 });
    await pass();
    await open(drawer, cashierId);
  }

  async function start(drawer: Drawer): Promise<void> {
    const working = drawers.map(({ shift }) => shift?.cashierId);
    const free = people.filter((one) => !working.includes(one));
    const cashierId = free[below(free.length)] ?? "";
    const { terminalId } = drawer;
    const expected = await shifts.getOpeningReference(testStoreId, cashierId, terminalId);
    const { PEN: countedCash, USD: countedCashUSD } = drawer.holds;
    if (expected) expect(expected).toMatchObject({ countedCash, countedCashUSD });
    const left = drawers.find((one) => one.terminalId === expected?.elsewhere?.close?.terminalId);
    if (left && below(2) === 0) {
      log.push(`${cashierId} brings ${textOf(left.holds)} from ${left.terminalId}`);
      put(drawer, left.holds);
      left.holds = nothing;
    }
    await open(drawer, cashierId);
  }

  const pass = async () => vi.setSystemTime(Date.now() + 60_000 * (1 + below(300)));

  async function act(): Promise<void> {
    await pass();
    const drawer = drawers[below(drawers.length)] as Drawer;
    const { shift } = drawer;
    if (shift && below(3) === 0) return close(drawer, shift);
    if (shift || below(2) === 0) return move(drawer);
    return below(8) === 0 ? hire(drawer) : start(drawer);
  }

  for (let step = 0; step < 60; step++) {
    await act().catch((error: Error) => expect.fail([...log.slice(-15), error.message].join("\n")));
    for (const { terminalId, holds, shift } of drawers) {
      if (shift) continue;
      const books = await shifts.getClosedDrawer(testStoreId, terminalId);
      expect(books, log.slice(-15).join("\n")).toMatchObject(holds);
    }
  }
  const told = withTrueOpenings(await db.cashShifts.toArray(), await loadBetweenShifts(db));
  expect(told.flatMap(openingDifferences)).toEqual([]);
});

type Cash = Readonly<Record<Currency, number>>;

const nothing: Cash = { PEN: 0, USD: 0 };
const textOf = ({ PEN, USD }: Cash) => `S/ ${PEN} and $ ${USD}`;

interface Drawer {
  readonly terminalId: string;
  shift: CashShift | null;
  /** In truth. */
  holds: Cash;
}

function put(drawer: Drawer, { PEN, USD }: Cash): void {
  const { holds } = drawer;
  const sum = (one: number, other: number) => (Math.round(one * 10) + Math.round(other * 10)) / 10;
  drawer.holds = { PEN: sum(holds.PEN, PEN), USD: sum(holds.USD, USD) };
}

/** Whole numbers below a limit, the same for the same seed. */
function randomNumbers(seed: number): (limit: number) => number {
  let state = (seed * 7_919) % 2_147_483_647;
  return (limit) => {
    state = (state * 48_271) % 2_147_483_647;
    return Math.floor((state / 2_147_483_647) * limit);
  };
}
