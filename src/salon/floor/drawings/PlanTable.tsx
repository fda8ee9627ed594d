/*
 * Draws a table on the floor plan as an ellipse or a rounded rectangle without chairs, coloured by
 * its status and turned about its middle. NEEDS_CLEANING adds a class of its own to the shape.
 */
import { classNames } from "#app/widgets/classNames";
import type { TableView } from "../tableViewRules";
import styles from "./PlanTable.module.css";
import { placeOf, turned } from "./planPlaceRules";
import colors from "./tableColors.module.css";

/**
 * Keeps the shape 4 pixels inside its place on each side, so tables in adjoining places don't
 * touch, and the frame of a selected table, which takes the full place, stays apart from the
 * shape.
 */
const inset = 4;

/** A table on the floor plan, in the colour of its state. */
export function PlanTableShape({ view, isSelected }: { view: TableView; isSelected: boolean }) {
  const { table, status } = view;
  const place = placeOf(table);
  const { x, y, width, height } = place;
  const look = classNames(styles.table, status === "NEEDS_CLEANING" && styles.dirty);
  return (
    <g transform={turned(table)} className={colors[status]}>
      {table.shape === "ROUND" ? (
        <ellipse
          cx={x + width / 2}
          cy={y + height / 2}
          rx={width / 2 - inset}
          ry={height / 2 - inset}
          className={look}
        />
      ) : (
        <rect
          x={x + inset}
          y={y + inset}
          width={width - 2 * inset}
          height={height - 2 * inset}
          rx={8}
          className={look}
        />
      )}
      {isSelected && <rect {...place} rx={10} className={styles.selected} />}
    </g>
  );
}
