import { type PointerEvent, type RefObject, useRef, useState } from "react";
import type { DiningAreaId, DiningTable, FloorDecor, FloorPlace } from "#core/db/records/salon";
import { floorPlan, minDecorSide, minTableSide } from "../floorPlanRules";
import { type Corner, shifted, stretched } from "./planEditRules";

export type PlanPiece = DiningTable | FloorDecor;

export const isTable = (piece: PlanPiece): piece is DiningTable => "shape" in piece;
const minSideOf = (piece: PlanPiece): number => (isTable(piece) ? minTableSide : minDecorSide);

/** Less than this is a tap with a trembling hand. In pixels of the screen. */
const thresholdPx = 4;

interface Drag {
  readonly piece: PlanPiece;
  /** Without one the whole piece moves. */
  readonly corner: Corner | undefined;
  readonly startX: number;
  readonly startY: number;
  hasMoved: boolean;
}

interface Preview {
  /** The record as it was: once it has changed, it shows itself where it stands. */
  readonly of: PlanPiece;
  readonly place: FloorPlace;
  readonly isHeld: boolean;
}

interface DragTargets {
  readonly canvas: RefObject<HTMLElement | null>;
  readonly onPlace: (piece: PlanPiece, place: FloorPlace) => Promise<boolean>;
  /** A table was dropped on the tab of an area. */
  readonly onDropOnArea: (table: DiningTable, areaId: DiningAreaId) => void;
}

/** Moves and stretches pieces with finger or mouse. Nothing is stored before they are let go. */
export function usePlanDrag({ canvas, onPlace, onDropOnArea }: DragTargets) {
  const drag = useRef<Drag | null>(null);
  const [preview, setPreview] = useState<Preview | null>(null);

  function placeAt(
    { piece, corner, startX, startY }: Drag,
    event: PointerEvent,
  ): FloorPlace | null {
    const width = canvas.current?.getBoundingClientRect().width;
    if (!width) return null;
    const dx = ((event.clientX - startX) * floorPlan.width) / width;
    const dy = ((event.clientY - startY) * floorPlan.width) / width;
    const minSide = minSideOf(piece);
    return corner ? stretched(piece, corner, dx, dy, minSide) : shifted(piece, dx, dy, minSide);
  }

  async function drop(current: Drag, event: PointerEvent) {
    const { piece, corner } = current;
    const areaId = corner ? null : areaUnder(event);
    if (areaId && isTable(piece)) {
      setPreview(null);
      onDropOnArea(piece, areaId);
      return;
    }
    const place = placeAt(current, event);
    const hasChanged =
      place && (["x", "y", "w", "h"] as const).some((key) => place[key] !== piece[key]);
    // It stays where it was let go until the stored one is there.
    setPreview(hasChanged ? { of: piece, place, isHeld: false } : null);
    if (hasChanged && !(await onPlace(piece, place))) setPreview(null);
  }

  return {
    start(event: PointerEvent, handle: HTMLElement, piece: PlanPiece, corner?: Corner) {
      if (event.button !== 0) return;
      handle.setPointerCapture(event.pointerId);
      const { clientX: startX, clientY: startY } = event;
      drag.current = { piece, corner, startX, startY, hasMoved: false };
    },
    move(event: PointerEvent) {
      const current = drag.current;
      if (!current) return;
      const distance = Math.hypot(event.clientX - current.startX, event.clientY - current.startY);
      if (distance >= thresholdPx) current.hasMoved = true;
      const place = current.hasMoved && placeAt(current, event);
      if (place) setPreview({ of: current.piece, place, isHeld: true });
    },
    end(event: PointerEvent) {
      const current = drag.current;
      drag.current = null;
      if (current?.hasMoved) void drop(current, event);
    },
    cancel() {
      drag.current = null;
      setPreview(null);
    },
    /** Where the piece shows now. */
    shown<Piece extends PlanPiece>(piece: Piece): Piece {
      const isShifted =
        preview && (preview.isHeld ? preview.of.id === piece.id : preview.of === piece);
      return isShifted ? { ...piece, ...preview.place } : piece;
    },
  };
}

function areaUnder({ clientX, clientY }: PointerEvent): DiningAreaId | null {
  const found = document.elementFromPoint(clientX, clientY)?.closest("[data-tab]");
  return found?.getAttribute("data-tab") ?? null;
}
