import type { FloorPlace } from "#core/db/records/salon";
import type { Rectangle } from "./tableGeometryRules";

/** How large a floor plan is drawn. */
export const planPixelsPerUnit = 32;

/** Where a piece lies on the drawn plan, before it is turned. */
export const placeOf = ({ x, y, w, h }: Pick<FloorPlace, "x" | "y" | "w" | "h">): Rectangle => ({
  x: x * planPixelsPerUnit,
  y: y * planPixelsPerUnit,
  width: w * planPixelsPerUnit,
  height: h * planPixelsPerUnit,
});

/** Turns a drawn piece about its middle. */
export function turned(piece: FloorPlace): string | undefined {
  if (piece.rotation === 0) return undefined;
  const { x, y, width, height } = placeOf(piece);
  return `rotate(${piece.rotation} ${x + width / 2} ${y + height / 2})`;
}

interface Box {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/** What a piece covers once it is turned, in units of the plan. */
export function coveredBy({ x, y, w, h, rotation }: FloorPlace): Box {
  const angle = (rotation * Math.PI) / 180;
  const [cos, sin] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
  const [halfWidth, halfHeight] = [(w * cos + h * sin) / 2, (w * sin + h * cos) / 2];
  const [middleX, middleY] = [x + w / 2, y + h / 2];
  return {
    left: middleX - halfWidth,
    top: middleY - halfHeight,
    right: middleX + halfWidth,
    bottom: middleY + halfHeight,
  };
}

/** The part of a plan on which something stands, with a unit of room around it. */
export function usedRegion(pieces: readonly FloorPlace[]): Pick<FloorPlace, "x" | "y" | "w" | "h"> {
  const boxes = pieces.map(coveredBy);
  const x = startOf(boxes.map(({ left }) => left));
  const y = startOf(boxes.map(({ top }) => top));
  const right = Math.max(...boxes.map((box) => box.right)) + 1;
  const bottom = Math.max(...boxes.map((box) => box.bottom)) + 1;
  return { x, y, w: right - x, h: bottom - y };
}

/** The plan begins at 0; only a piece that was turned reaches beyond. */
function startOf(edges: readonly number[]): number {
  const first = Math.min(...edges);
  return Math.min(first, Math.max(0, first - 1));
}
