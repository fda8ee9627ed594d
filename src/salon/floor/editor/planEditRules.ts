import type { DiningArea, DiningAreaId, FloorPlace, TableShape } from "#core/db/records/salon";
import {
  type DecorFields,
  defaultTableLabel,
  hasSeatsBySide,
  seatLimits,
  seatsBySideOf,
  seatTotal,
  type TableFields,
} from "../floorPieceRules";
import {
  fitToPlan,
  floorPlan,
  minDecorSide,
  minTableSide,
  movePiece,
  snapToGrid,
} from "../floorPlanRules";

// What a change in the plan editor makes of a piece. Each works on the piece as it is stored at that moment.

/** The table after a change. A label that nobody has chosen follows number and shape. */
export function changedTable(table: TableFields, change: Partial<TableFields>): TableFields {
  const next = fitToPlan({ ...table, ...change }, minTableSide);
  const isAutomatic = table.label === defaultTableLabel(table.shape, table.number);
  return isAutomatic ? { ...next, label: defaultTableLabel(next.shape, next.number) } : next;
}

export const changedDecor = (piece: DecorFields, change: Partial<DecorFields>): DecorFields =>
  fitToPlan({ ...piece, ...change }, minDecorSide);

/** Only tables with straight sides keep chairs by side, and only those can have so many. */
export const reshaped = (table: TableFields, shape: TableShape): Partial<TableFields> =>
  hasSeatsBySide(shape)
    ? { shape }
    : { shape, seats: Math.min(table.seats, seatLimits.max), seatsBySide: undefined };

const between = (least: number, value: number, most: number): number =>
  Math.max(least, Math.min(value, most));

export const withMoreSeats = ({ seats }: TableFields, by: number): Partial<TableFields> => ({
  seats: between(seatLimits.min, seats + by, seatLimits.max),
  seatsBySide: undefined,
});

/** The table keeps at least one chair. */
export function withMoreSeatsAt(
  { shape, seats, seatsBySide }: TableFields,
  side: keyof NonNullable<TableFields["seatsBySide"]>,
  by: number,
): Partial<TableFields> {
  const sides = seatsBySideOf(shape, seats, seatsBySide);
  const others = seatTotal(sides) - sides[side];
  const count = between(others > 0 ? 0 : 1, sides[side] + by, seatLimits.perSide);
  const next = { ...sides, [side]: count };
  return { seatsBySide: next, seats: seatTotal(next) };
}

const arrows: Readonly<Record<string, readonly [dx: number, dy: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** How far an arrow key moves a piece; null for other keys. */
export function arrowStep(key: string, isFar: boolean): { dx: number; dy: number } | null {
  const arrow = arrows[key];
  if (!arrow) return null;
  const step = isFar ? 2 * floorPlan.step : floorPlan.step;
  return { dx: arrow[0] * step, dy: arrow[1] * step };
}

export const shifted = (piece: FloorPlace, dx: number, dy: number, minSide: number): FloorPlace => {
  const { x, y, w, h, rotation } = piece;
  return movePiece({ x, y, w, h, rotation }, dx, dy, minSide);
};

export type Corner = "nw" | "ne" | "sw" | "se";

export const cornerLabels: Readonly<Record<Corner, string>> = {
  nw: "superior izquierda",
  ne: "superior derecha",
  sw: "inferior izquierda",
  se: "inferior derecha",
};

/** The piece after one of its corners was dragged. The opposite corner stays where it is. */
export function stretched(
  piece: FloorPlace,
  corner: Corner,
  dx: number,
  dy: number,
  minSide: number,
): FloorPlace {
  const { x, y, w, h, rotation } = piece;
  const angle = (rotation * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  // The corner follows the finger along the sides of the piece, however that is turned.
  const across = stretchSide(
    x,
    w,
    dx * cos + dy * sin,
    corner.endsWith("w"),
    floorPlan.width,
    minSide,
  );
  const along = stretchSide(
    y,
    h,
    dy * cos - dx * sin,
    corner.startsWith("n"),
    floorPlan.height,
    minSide,
  );
  const stretchedPiece = {
    x: across.start,
    y: along.start,
    w: across.length,
    h: along.length,
    rotation,
  };
  if (rotation === 0) return stretchedPiece;
  // It turns about its middle, and that has moved.
  const movedX = across.start + across.length / 2 - (x + w / 2);
  const movedY = along.start + along.length / 2 - (y + h / 2);
  return fitToPlan(
    {
      ...stretchedPiece,
      x: x + w / 2 + movedX * cos - movedY * sin - across.length / 2,
      y: y + h / 2 + movedX * sin + movedY * cos - along.length / 2,
    },
    minSide,
  );
}

function stretchSide(
  start: number,
  length: number,
  by: number,
  isStartDragged: boolean,
  extent: number,
  minSide: number,
): { start: number; length: number } {
  const end = start + length;
  if (isStartDragged) {
    const least = Math.max(0, end - floorPlan.longestSide);
    const next = between(least, snapToGrid(start + by), end - minSide);
    return { start: next, length: end - next };
  }
  const most = Math.min(extent, start + floorPlan.longestSide);
  return { start, length: between(start + minSide, snapToGrid(end + by), most) - start };
}

export const zoomSteps: readonly number[] = [1, 1.5, 2, 3];

/** The order of the areas after one of them changed places with its neighbour; null at either end. */
export function areaOrderAfter(
  areas: readonly DiningArea[],
  areaId: DiningAreaId,
  by: -1 | 1,
): DiningAreaId[] | null {
  const ids = areas.map(({ id }) => id);
  const place = ids.indexOf(areaId);
  const neighbour = ids[place + by];
  if (place < 0 || neighbour === undefined) return null;
  ids[place] = neighbour;
  ids[place + by] = areaId;
  return ids;
}
