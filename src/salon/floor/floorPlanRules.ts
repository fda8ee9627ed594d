/*
 * Defines the plan's measurements, the catalogue of table shapes and decor kinds, and the geometry
 * for placing rectangles on it. The two catalogue records are the single source for the lists,
 * labels, default sizes and type guards. Moving a piece goes through fitToPlan, which snaps to the
 * grid and clamps, while isInsidePlan only judges a place and changes nothing. Positions are
 * top-left corners with y growing row by row, and sizes use the same plan units.
 */
import type { DecorKind, FloorPlace, TableShape } from "#core/db/records/salon";

// The plan of a salon: its size, what stands on it, and where a piece fits.

/** In units of the plan. */
export const floorPlan = { width: 40, height: 28, step: 0.5, longestSide: 16 } as const;
export const minTableSide = 1;
export const minDecorSide = 0.5;
const rotationStep = 45;

interface Size {
  readonly w: number;
  readonly h: number;
}

interface PieceKind extends Size {
  readonly label: string;
}

/**
 * The Record type demands an entry for each TableShape, so a new shape does not compile until it
 * has a label and a size. The order here is the order of tableShapes.
 */
const shapes: Readonly<Record<TableShape, PieceKind>> = {
  ROUND: { label: "Redonda", w: 2, h: 2 },
  SQUARE: { label: "Cuadrada", w: 2, h: 2 },
  RECT: { label: "Rectangular", w: 3, h: 2 },
  BAR: { label: "Barra", w: 4, h: 1 },
  BENCH: { label: "Banca", w: 3, h: 2 },
};

const decors: Readonly<Record<DecorKind, PieceKind>> = {
  WALL: { label: "Pared", w: 6, h: 0.5 },
  WINDOW: { label: "Ventana", w: 3, h: 0.5 },
  DOOR: { label: "Puerta", w: 2, h: 0.5 },
  COLUMN: { label: "Columna", w: 1, h: 1 },
  STAIRS: { label: "Escalera", w: 2, h: 3 },
  BAR_COUNTER: { label: "Barra", w: 6, h: 1 },
  CASHIER: { label: "Caja", w: 2, h: 1 },
  KITCHEN: { label: "Cocina", w: 4, h: 3 },
  WC: { label: "Baño", w: 2, h: 2 },
  TV: { label: "TV", w: 2, h: 0.5 },
  PLANT: { label: "Planta", w: 1, h: 1 },
  TERRACE: { label: "Terraza", w: 10, h: 6 },
  ZONE: { label: "Zona pintada", w: 8, h: 6 },
  LABEL: { label: "Texto", w: 4, h: 1 },
};

export const tableShapes = Object.keys(shapes) as readonly TableShape[];
export const decorKinds = Object.keys(decors) as readonly DecorKind[];

export const tableShapeLabel = (shape: TableShape): string => shapes[shape].label;
export const decorLabel = (kind: DecorKind): string => decors[kind].label;

export const defaultTableSize = (shape: TableShape): Size => sizeOf(shapes[shape]);
export const defaultDecorSize = (kind: DecorKind): Size => sizeOf(decors[kind]);
/**
 * Copies just the two measures, so the label does not slip into a record when the result is spread
 * into one.
 */
const sizeOf = ({ w, h }: Size): Size => ({ w, h });

/**
 * Looks at own keys only, so an inherited name such as "toString" is not accepted as a shape.
 */
export const isTableShape = (shape: string): shape is TableShape => Object.hasOwn(shapes, shape);
export const isDecorKind = (kind: string): kind is DecorKind => Object.hasOwn(decors, kind);

/** Pieces with a length and a thickness. */
export const isLinearDecor = (kind: DecorKind): boolean =>
  kind === "WALL" || kind === "WINDOW" || kind === "DOOR";

/** Pieces that lie under everything else. */
export const isFloorArea = (kind: DecorKind): boolean => kind === "ZONE" || kind === "TERRACE";

export const hasDecorText = (kind: DecorKind): boolean => kind === "LABEL" || isFloorArea(kind);

/**
 * Two filters keep the given order within each half, so pieces drawn in list order have the floor
 * areas beneath the others.
 */
export const zonesFirst = <Piece extends { readonly kind: DecorKind }>(
  pieces: readonly Piece[],
): Piece[] => [
  ...pieces.filter(({ kind }) => isFloorArea(kind)),
  ...pieces.filter(({ kind }) => !isFloorArea(kind)),
];

type Rectangle = Pick<FloorPlace, "x" | "y" | "w" | "h">;

/**
 * Rounds to the nearest half unit, with ties going up: 1.3 / 0.5 + 0.5 is 3.1, the floor is 3, and
 * the result is 1.5.
 */
export const snapToGrid = (value: number): number =>
  Math.floor(value / floorPlan.step + 0.5) * floorPlan.step;

/**
 * The lower bound wins if the bounds ever cross, because the maximum is taken last.
 */
const between = (least: number, value: number, most: number): number =>
  Math.max(least, Math.min(value, most));

/** The nearest place on the plan's grid that the piece can have. */
export function fitToPlan<Piece extends Rectangle>(piece: Piece, minSide: number): Piece {
  // The size is settled before the position, because the furthest x and y depend on it. A piece at
  // x 30 with w 20 is first cut to 16 and then moved back to 40 - 16 = 24. As longestSide is below
  // both plan measures, the position limits stay positive.
  const w = between(minSide, snapToGrid(piece.w), floorPlan.longestSide);
  const h = between(minSide, snapToGrid(piece.h), floorPlan.longestSide);
  const x = between(0, snapToGrid(piece.x), floorPlan.width - w);
  const y = between(0, snapToGrid(piece.y), floorPlan.height - h);
  return { ...piece, x, y, w, h };
}

export const movePiece = <Piece extends Rectangle>(
  piece: Piece,
  dx: number,
  dy: number,
  minSide: number,
): Piece => fitToPlan({ ...piece, x: piece.x + dx, y: piece.y + dy }, minSide);

/**
 * The remainder keeps the sign in JavaScript, so 360 is added and the remainder taken again: one
 * step back from 0 gives -45, then 315. One step on from 315 gives 0, not 360.
 */
export const rotatePiece = (rotation: number, steps = 1): number =>
  (((rotation + rotationStep * steps) % 360) + 360) % 360;

export const isValidRotation = (rotation: number): boolean =>
  Number.isInteger(rotation) && rotation >= 0 && rotation < 360 && rotation % rotationStep === 0;

/**
 * Touching the edge still counts as inside. The finite check also refuses a size of minus
 * infinity, which would pass the comparisons.
 */
export const isInsidePlan = ({ x, y, w, h }: Rectangle): boolean =>
  [x, y, w, h].every(Number.isFinite) &&
  x >= 0 &&
  y >= 0 &&
  x + w <= floorPlan.width &&
  y + h <= floorPlan.height;

/** The first place, row by row, where nothing stands yet. */
export function findFreeSpot(
  { w, h }: Size,
  pieces: readonly Rectangle[],
): { x: number; y: number } {
  // Tries whole units, not the half-unit grid, going left to right and then down.
  for (let y = 0; y + h <= floorPlan.height; y++) {
    for (let x = 0; x + w <= floorPlan.width; x++) {
      const spot = { x, y, w, h };
      if (!pieces.some((piece) => doOverlap(spot, piece))) return { x, y };
    }
  }
  // A full plan is no error: the piece goes to the corner, on top of whatever stands there.
  return { x: 0, y: 0 };
}

/**
 * Strict comparisons let pieces share an edge: one that ends at x 2 does not overlap one that
 * starts there.
 */
const doOverlap = (a: Rectangle, b: Rectangle): boolean =>
  a.x < b.x + b.w && b.x < a.x + a.w && a.y < b.y + b.h && b.y < a.y + a.h;
