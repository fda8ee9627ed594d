/*
 * Draws the lines, arcs and circles that tell kinds of decor apart, worked out from the rectangle
 * of the piece before it is turned. The longer side gives the direction, so each kind has a level
 * and an upright version of its marks. Nothing is rotated here: DecorShape puts the marks into the
 * group that turns the whole piece. Kinds without marks give null.
 */
import type { DecorKind } from "#core/db/records/salon";
import styles from "./DecorShape.module.css";
import type { Rectangle } from "./tableGeometryRules";

interface DecorMarksProps {
  kind: DecorKind;
  place: Rectangle;
}

const stoolDistance = 32;
const stepDepth = 16;

/** What tells a door from a window, along the longer side of the piece. */
export function DecorMarks({ kind, place }: DecorMarksProps) {
  const { x, y, width, height } = place;
  // A square piece counts as level.
  const isLevel = width >= height;
  const length = isLevel ? width : height;

  if (kind === "WINDOW") {
    const [middleX, middleY] = [x + width / 2, y + height / 2];
    return isLevel ? (
      <line x1={x} y1={middleY} x2={x + width} y2={middleY} className={styles.mark} />
    ) : (
      <line x1={middleX} y1={y} x2={middleX} y2={y + height} className={styles.mark} />
    );
  }
  if (kind === "DOOR") {
    // The leaf stands open, and the arc is the way it swings.
    const hinge = isLevel ? { x, y } : { x: x + width, y };
    // The leaf is as long as the doorway. A level door at 0 0 with length 32 has its tip at 0 -32
    // and its arc ends at 32 0, so it opens above the piece; an upright one opens to its right.
    const tip = isLevel ? { x, y: y - length } : { x: x + width + length, y };
    const end = isLevel ? { x: x + length, y } : { x: x + width, y: y + length };
    // Both ends lie one radius from the hinge, and sweep flag 1 runs clockwise on the screen,
    // which gives the quarter circle about the hinge in both directions.
    const swing = `M ${tip.x} ${tip.y} A ${length} ${length} 0 0 1 ${end.x} ${end.y}`;
    return (
      <>
        <line x1={hinge.x} y1={hinge.y} x2={tip.x} y2={tip.y} className={styles.leaf} />
        <path d={swing} className={styles.swing} />
      </>
    );
  }
  if (kind === "BAR_COUNTER") {
    // Even a short counter gets one stool. A length of 100 gives 3, at about 16.7, 50 and 83.3, so
    // the leftover is shared out evenly.
    const count = Math.max(1, Math.floor(length / stoolDistance));
    return Array.from({ length: count }, (_, index) => {
      const along = (length * (index + 0.5)) / count;
      const [middleX, middleY] = isLevel
        ? [x + along, y + height + 10]
        : [x + width + 10, y + along];
      return <circle key={along} cx={middleX} cy={middleY} r={7} className={styles.stool} />;
    });
  }
  if (kind === "STAIRS") {
    // The lines part the steps, so there is one fewer: a length of 64 makes 4 steps and 3 lines,
    // at 16, 32 and 48.
    const count = Math.max(1, Math.floor(length / stepDepth) - 1);
    return Array.from({ length: count }, (_, index) => {
      const along = stepDepth * (index + 1);
      const step = isLevel
        ? { x1: x + along, y1: y, x2: x + along, y2: y + height }
        : { x1: x, y1: y + along, x2: x + width, y2: y + along };
      return <line key={along} {...step} className={styles.mark} />;
    });
  }
  return null;
}
