/*
 * Draws a table with its number, chairs and bench from the layout that tableGeometry works out.
 * TableDrawing gives only a group, to be put into an SVG that exists already, while TableSymbol
 * wraps it in an svg as large as the layout. Later elements cover earlier ones, hence the order:
 * bench and chairs, body, hatching, number.
 */
import { useId } from "react";
import type { TableStatus } from "../tableViewRules";
import styles from "./TableDrawing.module.css";
import colors from "./tableColors.module.css";
import { chair, type DrawnTable, tableGeometry } from "./tableGeometryRules";

interface TableDrawingProps {
  /**
   * The layout needs no number. It is asked for here because it is written on the table.
   */
  table: DrawnTable & { readonly number: number };
  status: TableStatus;
}

/** The table with its chairs, from above: part of a larger drawing. */
export function TableDrawing({ table, status }: TableDrawingProps) {
  // The fill finds its pattern by an id that counts for the whole page. With one id for all
  // tables, the hatching of one could hang on the pattern of another and vanish with it.
  const hatchId = useId();
  const { body, isRound, chairs, bench } = tableGeometry(table);
  const { x, y, width, height } = body;
  const isDirty = status === "NEEDS_CLEANING";
  // The body of a round table is a square, and half its width as the corner radius makes it a
  // circle.
  const corner = isRound ? width / 2 : 6;
  return (
    <g className={colors[status]}>
      {isDirty && (
        <pattern
          id={hatchId}
          width={6}
          height={6}
          patternUnits="userSpaceOnUse"
          patternTransform="rotate(45)"
        >
          <rect width={3} height={6} className={styles.stripe} />
        </pattern>
      )}
      {bench && <rect {...bench} rx={3} className={styles.chair} />}
      {chairs.map(({ x: left, y: top, angle }) => (
        <rect
          key={`${left} ${top}`}
          x={left - chair.width / 2}
          y={top - chair.depth / 2}
          width={chair.width}
          height={chair.depth}
          rx={3}
          transform={`rotate(${angle} ${left} ${top})`}
          className={styles.chair}
        />
      ))}
      <rect {...body} rx={corner} className={styles.body} />
      {isDirty && <rect {...body} rx={corner} fill={`url(#${hatchId})`} />}
      <text
        x={x + width / 2}
        y={y + height / 2}
        fontSize={Math.min(20, 0.6 * height)}
        className={styles.number}
      >
        {table.number}
      </text>
    </g>
  );
}

/** The same as a picture of its own. It tells nothing that isn't said beside it. */
export function TableSymbol(props: TableDrawingProps) {
  // TableDrawing works out the same layout again from the same table, so the viewBox fits what is
  // drawn inside.
  const { width, height } = tableGeometry(props.table);
  return (
    <svg
      aria-hidden="true"
      width={width}
      height={height}
      viewBox={`0 0 ${width} ${height}`}
      className={styles.symbol}
    >
      <TableDrawing {...props} />
    </svg>
  );
}
