/*
 * Builds the floor plan from two lists of short rows, adding the shared fields, the usual size for
 * a shape or kind, and the ids. A table's number is its place in the list, and its id is made from
 * that number. The accounts find their tables through the same ids, so the order of the rows
 * carries meaning.
 */
import type {
  DecorKind,
  DiningArea,
  DiningTable,
  FloorDecor,
  TableShape,
} from "#core/db/records/salon";
import { defaultTableLabel } from "#salon/floor/floorPieceRules";
import { defaultDecorSize, defaultTableSize } from "#salon/floor/floorPlanRules";
import { demoRestaurantId } from "../demoStoreIds";

/** A room and a terrace. Tables 7 and 8 are pushed together. */
export function restaurantFloor(updatedAt: string): {
  diningAreas: DiningArea[];
  diningTables: DiningTable[];
  floorDecor: FloorDecor[];
} {
  const common = { tenantId: demoRestaurantId, storeId: demoRestaurantId, updatedAt };
  return {
    diningAreas: [
      { ...common, id: room, name: "Salón", sortOrder: 0, active: true },
      { ...common, id: terrace, name: "Terraza", sortOrder: 1, active: true },
    ],
    diningTables: tables.map(([areaId, shape, seats, x, y], index) => {
      // Counts on across both areas: the room has 1 to 9 and the terrace 10 to 12.
      const number = index + 1;
      return {
        ...common,
        id: restaurantTableId(number),
        areaId,
        label: defaultTableLabel(shape, number),
        number,
        shape,
        seats,
        x,
        y,
        ...defaultTableSize(shape),
        rotation: 0,
        needsCleaning: false,
        ...(joinedTables.includes(number) && { joinGroupId: "demo-joined" }),
        active: true,
      };
    }),
    floorDecor: decor.map(([areaId, kind, x, y, piece], index) => ({
      ...common,
      id: `demo-decor-${index + 1}`,
      areaId,
      kind,
      x,
      y,
      ...defaultDecorSize(kind),
      rotation: 0,
      ...piece,
      active: true,
    })),
  };
}

/**
 * Used for the tables here and for the orders in serveAccount, so that both write the same id: 7
 * gives demo-table-7. It doesn't check that such a table exists.
 */
export const restaurantTableId = (number: number): string => `demo-table-${number}`;

const room = "demo-area-room";
const terrace = "demo-area-terrace";
/**
 * Table numbers, not places in the list: these are the rows at index 6 and 7, side by side at x 4
 * and 7.
 */
const joinedTables = [7, 8];

type TableRow = readonly [areaId: string, shape: TableShape, seats: number, x: number, y: number];

/**
 * Add new tables at the end. A row put in between would shift the numbers after it, and with them
 * the joined pair and the tables of the accounts.
 */
const tables: readonly TableRow[] = [
  [room, "SQUARE", 4, 3, 4],
  [room, "SQUARE", 4, 9, 4],
  [room, "ROUND", 2, 15, 4],
  [room, "SQUARE", 4, 3, 10],
  [room, "RECT", 6, 8.5, 10],
  [room, "BENCH", 6, 14.5, 10],
  [room, "RECT", 6, 4, 16],
  [room, "RECT", 6, 7, 16],
  [room, "BAR", 6, 22, 8.5],
  [terrace, "ROUND", 4, 5, 5],
  [terrace, "ROUND", 4, 11, 5],
  [terrace, "SQUARE", 4, 8, 10],
];

/**
 * The last part is spread after the default size, so it wins: the kitchen is 6 by 3 whatever its
 * kind usually measures.
 */
type DecorRow = readonly [
  areaId: string,
  kind: DecorKind,
  x: number,
  y: number,
  piece?: Partial<Pick<FloorDecor, "w" | "h" | "text">>,
];

const decor: readonly DecorRow[] = [
  [room, "WINDOW", 3, 1],
  [room, "WINDOW", 9, 1],
  [room, "KITCHEN", 23, 1, { w: 6, h: 3 }],
  [room, "BAR_COUNTER", 21, 6.5],
  [room, "CASHIER", 26, 14],
  [room, "PLANT", 1, 13],
  [room, "PLANT", 12, 17],
  [room, "WC", 27, 18],
  [room, "DOOR", 19, 20],
  [terrace, "TERRACE", 2, 2, { w: 16, h: 12, text: "Terraza" }],
  [terrace, "PLANT", 3, 3],
  [terrace, "PLANT", 16, 12],
];
