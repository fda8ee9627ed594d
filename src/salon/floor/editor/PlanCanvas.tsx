/*
 * Draws the salon plan as one SVG and gives each piece an HTML button that pointer, keyboard and
 * screen reader can reach. The section around them handles the events for all pieces and finds the
 * one concerned through its data-piece attribute. A press selects a piece and starts a drag,
 * usePlanDrag supplies the place to show meanwhile, and the drop is written through the editor.
 * Arrow keys write through the editor directly.
 */
import {
  type CSSProperties,
  type KeyboardEvent,
  memo,
  type PointerEvent,
  type SyntheticEvent,
  useRef,
} from "react";
import { classNames } from "#app/widgets/classNames";
import type { DiningAreaId, DiningTable, FloorDecor } from "#core/db/records/salon";
import { DecorShape } from "../drawings/DecorShape";
import { EditorTable } from "../drawings/EditorTable";
import { planPixelsPerUnit } from "../drawings/planPlaceRules";
import {
  decorLabel,
  floorPlan,
  hasDecorText,
  minDecorSide,
  minTableSide,
  movePiece,
  zonesFirst,
} from "../floorPlanRules";
import styles from "./PlanCanvas.module.css";
import { arrowStep, type Corner, cornerLabels } from "./planEditRules";
import { isTable, type PlanPiece, usePlanDrag } from "./usePlanDrag";
import type { PlanEditor } from "./usePlanEditor";

interface PlanCanvasProps {
  tables: readonly DiningTable[];
  decor: readonly FloorDecor[];
  editor: PlanEditor;
  zoom: number;
  /**
   * Null while nothing is selected; then no corner handles are drawn.
   */
  selectedId: string | null;
  onSelect: (pieceId: string | null) => void;
  onDropOnArea: (table: DiningTable, areaId: DiningAreaId) => void;
}

const corners = Object.keys(cornerLabels) as readonly Corner[];
/**
 * Memoized because each pointer move of a drag renders the canvas again, and decor whose record is
 * unchanged can then be skipped.
 */
const DecorDrawing = memo(DecorShape);

/** The plan on which pieces are moved, stretched and chosen. */
export function PlanCanvas(props: PlanCanvasProps) {
  const { tables, decor, editor, zoom, selectedId, onSelect, onDropOnArea } = props;
  const canvas = useRef<HTMLDivElement>(null);
  // A drop overwrites x, y, w and h with the place that was shown, whatever is stored by then. The
  // other fields, such as rotation and chairs, are left out so that the drop doesn't touch them.
  const drag = usePlanDrag({
    canvas,
    onDropOnArea,
    onPlace: (piece, { x, y, w, h }) =>
      isTable(piece)
        ? editor.changeTable(piece.id, () => ({ x, y, w, h }))
        : editor.changeDecor(piece.id, () => ({ x, y, w, h })),
  });
  // The order matters: what comes later in an SVG is painted on top. drag.shown returns the same
  // object for a piece that isn't being previewed, which lets the memoized children skip their
  // drawing.
  const shownDecor = zonesFirst(decor).map(drag.shown);
  const shownTables = tables.map(drag.shown);

  // Returns the record from the props, not the previewed copy, because usePlanDrag compares
  // records by identity after a drop. A target without data-piece, such as the bare plan, gives
  // undefined.
  const pieceAt = ({ target }: SyntheticEvent): PlanPiece | undefined => {
    const id = target instanceof HTMLElement && target.dataset.piece;
    return tables.find((table) => table.id === id) ?? decor.find((piece) => piece.id === id);
  };

  function press(event: PointerEvent<HTMLElement>) {
    // What somebody types beside the plan counts before another piece takes its place.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    const piece = pieceAt(event);
    // A finger may want to scroll: it chooses with a tap, and moves only what is chosen.
    if (event.pointerType === "touch" && piece?.id !== selectedId) return;
    // With a mouse, pressing the bare plan clears the selection here. A touch there has already
    // returned above, so the click handler clears it.
    onSelect(piece?.id ?? null);
    if (piece && event.target instanceof HTMLElement) {
      // Only the corner handles carry data-corner. Without it the drag moves the whole piece
      // instead of stretching it.
      drag.start(event, event.target, piece, event.target.dataset.corner as Corner | undefined);
    }
  }

  function moveByKey(event: KeyboardEvent) {
    const piece = pieceAt(event);
    const step = arrowStep(event.key, event.shiftKey);
    if (!piece || !step) return;
    // Keeps the arrow key from scrolling the page as well. Keys that arrowStep doesn't know have
    // returned before this and keep their usual effect.
    event.preventDefault();
    const { dx, dy } = step;
    if (isTable(piece)) {
      // The step is applied to the table as it is when the change runs, so a key held down adds up
      // even if the screen lags behind.
      void editor.changeTable(piece.id, (table) => movePiece(table, dx, dy, minTableSide));
    } else void editor.changeDecor(piece.id, (item) => movePiece(item, dx, dy, minDecorSide));
  }

  return (
    <div className={styles.frame}>
      <section
        ref={canvas}
        aria-label="Plano del salón"
        className={styles.canvas}
        style={{ width: `${zoom * 100}%` }}
        // Here for all pieces: while one is dragged the others aren't drawn again.
        onClick={(event) => onSelect(pieceAt(event)?.id ?? null)}
        onPointerDown={press}
        onPointerMove={drag.move}
        onPointerUp={drag.end}
        onPointerCancel={drag.cancel}
        onKeyDown={moveByKey}
        onFocus={(event) => {
          // Tabbing to a piece selects it. Focus on something that isn't a piece leaves the
          // selection alone.
          const piece = pieceAt(event);
          if (piece) onSelect(piece.id);
        }}
      >
        <svg
          aria-hidden="true"
          viewBox={`0 0 ${floorPlan.width * planPixelsPerUnit} ${floorPlan.height * planPixelsPerUnit}`}
          className={styles.drawing}
        >
          {shownDecor.map((piece) => (
            <DecorDrawing key={piece.id} piece={piece} />
          ))}
          {shownTables.map((table) => (
            <EditorTable key={table.id} table={table} />
          ))}
        </svg>
        {[...shownDecor, ...shownTables].map((piece) => (
          <PieceHandles key={piece.id} piece={piece} isSelected={piece.id === selectedId} />
        ))}
      </section>
    </div>
  );
}

/** What finger, mouse and keyboard meet of a piece. */
const PieceHandles = memo(function PieceHandles(props: { piece: PlanPiece; isSelected: boolean }) {
  const { piece, isSelected } = props;
  return (
    <div
      className={classNames(styles.place, isSelected && styles.selected)}
      style={onCanvas(piece)}
    >
      <button
        type="button"
        data-piece={piece.id}
        aria-label={nameOf(piece)}
        aria-pressed={isSelected}
        className={styles.piece}
      />
      {isSelected &&
        corners.map((corner) => (
          <button
            key={corner}
            type="button"
            tabIndex={-1} // the fields beside the plan do it by keyboard
            data-piece={piece.id}
            data-corner={corner}
            aria-label={`Estirar desde la esquina ${cornerLabels[corner]}`}
            className={classNames(styles.handle, styles[corner])}
          />
        ))}
    </div>
  );
});

function nameOf(piece: PlanPiece): string {
  if (isTable(piece)) return `${piece.label}, ${piece.seats} sillas`;
  const { kind, text } = piece;
  // Kinds that can't show text, and those whose text is empty, are named by their kind alone.
  return hasDecorText(kind) && text ? `${decorLabel(kind)} ${text}` : decorLabel(kind);
}

/** In parts of the canvas, so that it follows the zoom. */
const onCanvas = ({ x, y, w, h, rotation }: PlanPiece): CSSProperties => ({
  left: `${(x * 100) / floorPlan.width}%`,
  top: `${(y * 100) / floorPlan.height}%`,
  width: `${(w * 100) / floorPlan.width}%`,
  height: `${(h * 100) / floorPlan.height}%`,
  rotate: `${rotation}deg`,
});
