/*
 * Checks the demo restaurant with the rules of the salon itself. Both tests build their own
 * restaurant for the same fixed time, so neither leans on the other or on the clock. The first
 * looks at the floor, stations, options and menu; the second derives the table views from the open
 * orders and their lines.
 */
import { expect, test } from "vitest";
import { findWaiterByPin } from "#access/deviceState/waiterPins";
import type {
  DiningTable,
  ModifierGroup,
  OpenOrder,
  OrderLine,
  Station,
} from "#core/db/records/salon";
import { validateDecor, validateTable } from "#salon/floor/floorPieceRules";
import { tableShapes } from "#salon/floor/floorPlanRules";
import { buildTableViews, orderBalances } from "#salon/floor/tableViewRules";
import { validateModifierGroup } from "#salon/kitchen/modifierRules";
import { validateStation } from "#salon/kitchen/stationRules";
import { buildDemoRestaurant } from "./demoRestaurant";

/**
 * In Lima this is 19:30 on the evening before.
 */
const now = "2026-07-01T00:30:00.000Z";
const build = () =>
  buildDemoRestaurant({ password: "x", pins: ["0412", "7730"], tillId: "till-1", now });

test("its floor, kitchens and options are what their forms would accept", async () => {
  const restaurant = await build();
  const tables = restaurant.diningTables as DiningTable[];
  const stations = restaurant.stations as Station[];
  const areas = restaurant.diningAreas as never;
  // A validator answers null when it finds nothing wrong, so whatever remains after the filter is
  // a real problem and shows up in the failure.
  const problems = [
    ...tables.map((table) => validateTable(table, tables, areas)),
    ...(restaurant.floorDecor ?? []).map((piece) => validateDecor(piece as never, areas)),
    ...stations.map((one) =>
      validateStation(
        one,
        stations.filter((other) => other !== one),
      ),
    ),
    ...(restaurant.modifierGroups as ModifierGroup[]).map(validateModifierGroup),
  ];
  expect(problems.filter((problem) => problem !== null)).toEqual([]);
  // The floor uses five shapes. A shape added to tableShapes needs a table of its own in the demo.
  expect(new Set(tables.map(({ shape }) => shape)).size).toBe(tableShapes.length);

  // A dish whose category no station lists has nowhere to be cooked. Combos are left out, since
  // the lunch has a category that belongs to no station.
  const routed = stations.flatMap(({ categories }) => categories);
  const lost = restaurant.products.filter(
    ({ isMenuItem, combo, category }) => isMenuItem && !combo && !routed.includes(category),
  );
  expect(lost).toEqual([]);
  expect(restaurant.products.filter(({ imageUrl }) => !imageUrl)).toEqual([]);
});

test("its evening shows every state that a table gets here, and its waiters have their PINs", async () => {
  const restaurant = await build();
  const tables = restaurant.diningTables as DiningTable[];
  const lines = restaurant.orderLines as OrderLine[];
  const views = buildTableViews(tables, restaurant.openOrders as OpenOrder[], orderBalances(lines));
  expect([...new Set(views.map(({ status }) => status))].sort()).toEqual([
    "BILL_REQUESTED",
    "FREE",
    "OCCUPIED",
  ]);
  // Four of the five are SENT, PREPARING, READY and SERVED; the fifth is what a line has before it
  // is sent.
  expect(new Set(lines.map(({ kitchenStatus }) => kitchenStatus)).size).toBe(5);
  expect(await findWaiterByPin("7730", restaurant.users)).toMatchObject({ name: "Renzo Palacios" });
});
