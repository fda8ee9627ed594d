/*
 * Works out from a table's shape and seats how large its drawing is, where the body lies in it and
 * where each chair stands. A round table has its chairs on a circle around it. For the other
 * shapes the chairs are first shared out over four sides and only then is the body sized, because
 * its size depends on how many sit at a side.
 */
import type { DiningTable, SeatsBySide, TableShape } from "#core/db/records/salon";
import { seatsBySideOf } from "../floorPieceRules";

// A table seen from above, in pixels of its own.

export const chair = { width: 14, depth: 9 } as const;
const gap = 4;
/**
 * Room for a chair, the gap and one pixel more: 9 + 4 + 1 = 14. Sides without chairs keep it too,
 * so the body begins at 14 14 in each drawing.
 */
const margin = chair.depth + gap + 1;
/** From the edge of the table to the middle of a chair. */
const reach = gap + chair.depth / 2;

export interface Rectangle {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** The middle of a chair, and how far it is turned. */
export interface ChairPlace {
  readonly x: number;
  readonly y: number;
  readonly angle: number;
}

export interface TableGeometry {
  readonly width: number;
  readonly height: number;
  readonly body: Rectangle;
  /**
   * The body of a round table is still given as a square; whoever draws it has to round it off.
   */
  readonly isRound: boolean;
  readonly chairs: readonly ChairPlace[];
  /**
   * Given for the shape BENCH alone.
   */
  readonly bench?: Rectangle;
}

/** What of a table shows in its drawing. */
export type DrawnTable = Pick<DiningTable, "shape" | "seats"> & {
  readonly seatsBySide?: SeatsBySide | undefined;
};

export function tableGeometry(table: DrawnTable): TableGeometry {
  return table.shape === "ROUND" ? roundTable(table.seats) : sidedTable(table);
}

function roundTable(seats: number): TableGeometry {
  // Grows by 2.5 a seat and stops at 50, which 12 seats reach. Two seats give 25, so a body 50
  // wide.
  const radius = Math.min(50, 20 + 2.5 * seats);
  const middle = radius + margin;
  // With no seats the callback isn't run, so nothing is divided by 0.
  const chairs = Array.from({ length: seats }, (_, index) => {
    // The first chair stands at the top and the rest follow clockwise: of 2, the second is at 90,
    // right below. Adding the 90 again for the chair itself makes its depth point to the middle of
    // the table.
    const angle = (360 * index) / seats - 90;
    const radians = (angle * Math.PI) / 180;
    return {
      x: middle + (radius + reach) * Math.cos(radians),
      y: middle + (radius + reach) * Math.sin(radians),
      angle: angle + 90,
    };
  });
  const body = { x: margin, y: margin, width: 2 * radius, height: 2 * radius };
  return { width: 2 * middle, height: 2 * middle, body, isRound: true, chairs };
}

function sidedTable({ shape, seats, seatsBySide }: DrawnTable): TableGeometry {
  const sides = chairsOf(shape, seats, seatsBySide);
  const { width, height } = bodySize(shape, seats, sides);
  const body = { x: margin, y: margin, width, height };
  // spread counts from the start of the side, so the margin is added to place a chair in the
  // drawing. Chairs at the left and right are turned by 90, which lays their width along the side.
  const alongWidth = (count: number, y: number) =>
    spread(count, width).map((place) => ({ x: margin + place, y, angle: 0 }));
  const alongHeight = (count: number, x: number) =>
    spread(count, height).map((place) => ({ x, y: margin + place, angle: 90 }));
  return {
    width: width + 2 * margin,
    height: height + 2 * margin,
    body,
    isRound: false,
    chairs: [
      ...alongWidth(sides.top, margin - reach),
      ...alongWidth(sides.bottom, margin + height + reach),
      ...alongHeight(sides.left, margin - reach),
      ...alongHeight(sides.right, margin + width + reach),
    ],
    ...(shape === "BENCH" && {
      bench: { x: margin, y: margin - gap - chair.depth, width, height: chair.depth },
    }),
  };
}

/**
 * The bench takes the odd seat: of 5, it holds 3 and leaves 2 for the chairs opposite.
 */
const benchSeats = (seats: number): number => Math.ceil(seats / 2);

/**
 * BAR and BENCH have chairs at the bottom alone and ignore what is stored. For the others
 * seatsBySideOf decides.
 */
function chairsOf(shape: TableShape, seats: number, stored: SeatsBySide | undefined): SeatsBySide {
  const below = (bottom: number) => ({ top: 0, bottom, left: 0, right: 0 });
  if (shape === "BAR") return below(seats);
  if (shape === "BENCH") return below(seats - benchSeats(seats));
  return seatsBySideOf(shape, seats, stored);
}

function bodySize(
  shape: TableShape,
  seats: number,
  { top, bottom, left, right }: SeatsBySide,
): Pick<Rectangle, "width" | "height"> {
  // At 20 a seat there are 6 pixels between two chairs. Up to 3 seats the least width of 60 holds.
  if (shape === "BAR") return { width: Math.max(60, 20 * seats), height: 20 };
  // The chairs opposite are never more than the seats on the bench, so the bench alone sets the
  // width.
  if (shape === "BENCH") return { width: Math.max(60, 22 * benchSeats(seats)), height: 36 };
  if (shape === "SQUARE") {
    // The fullest of the four sides sets both measures, or it would be no square: 2 chairs still
    // fit into 44, and 3 make it 60.
    const side = Math.max(44, 20 * Math.max(top, bottom, left, right));
    return { width: side, height: side };
  }
  // Each measure follows the fuller of the two sides that run along it: 3 chairs at the top and 2
  // at the bottom make it 66 wide.
  return {
    width: Math.max(60, 22 * Math.max(top, bottom)),
    height: Math.max(40, 22 * Math.max(left, right)),
  };
}

/** The middles of so many chairs along a side. */
const spread = (count: number, length: number): number[] =>
  Array.from({ length: count }, (_, index) => (length * (index + 0.5)) / count);
