/*
 * Draws a table in the plan editor by fitting its drawing with chairs, which has a size of its
 * own, into the place it takes on the plan. Because of memo, a changed table has to come in as a
 * new object to be drawn again.
 */
import { memo } from "react";
import type { DiningTable } from "#core/db/records/salon";
import { placeOf, turned } from "./planPlaceRules";
import { TableDrawing } from "./TableDrawing";
import { tableGeometry } from "./tableGeometryRules";

/** A table with its chairs, as large as its place on the plan allows. */
export const EditorTable = memo(function EditorTable({ table }: { table: DiningTable }) {
  const place = placeOf(table);
  const { width, height } = tableGeometry(table);
  // The smaller ratio keeps the proportions and lets nothing stick out. What is left over in the
  // other direction is split evenly.
  const scale = Math.min(place.width / width, place.height / height);
  const x = place.x + (place.width - width * scale) / 2;
  const y = place.y + (place.height - height * scale) / 2;
  return (
    <g transform={turned(table)}>
      <g transform={`translate(${x} ${y}) scale(${scale})`}>
        <TableDrawing table={table} status="FREE" />
      </g>
    </g>
  );
});
