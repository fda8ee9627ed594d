/*
 * Shows the fields and actions for the selected table and turns each edit into a call on the
 * editor. Field edits go through one helper that hands over a function of the current table, so an
 * edit doesn't carry along old values of other fields. Moving, duplicating and removing wait for
 * the editor's answer before the selection or the shown area changes. The chairs have their own
 * part, which depends on the shape.
 */
import { Copy, RotateCw, Trash2 } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { SectionCard } from "#app/widgets/SectionCard";
import { SelectField } from "#app/widgets/SelectField";
import type { DiningAreaId, DiningTable } from "#core/db/records/salon";
import {
  hasSeatsBySide,
  seatLimits,
  seatsBySideOf,
  seatTotal,
  type TableFields,
  tableSideLabels,
  tableSides,
} from "../floorPieceRules";
import { minTableSide, rotatePiece, tableShapeLabel, tableShapes } from "../floorPlanRules";
import { CommittedNumber, SizeSteppers } from "./PanelFields";
import styles from "./PlanPanel.module.css";
import { reshaped, withMoreSeats, withMoreSeatsAt } from "./planEditRules";
import { Stepper } from "./Stepper";
import type { PlanEditor } from "./usePlanEditor";

interface TablePanelProps {
  table: DiningTable;
  editor: PlanEditor;
  /** Shows this area, and the table in it. */
  onMoved: (areaId: DiningAreaId) => void;
  /** Null when the table is gone. */
  onSelect: (tableId: string | null) => void;
}

/** What can be said of the table that is selected. */
export function TablePanel({ table, editor, onMoved, onSelect }: TablePanelProps) {
  const { id, shape, number } = table;
  // The function returns just the fields that change. The panel doesn't wait for the result; it
  // shows the new values when the table prop changes.
  const change = (makeChange: (current: TableFields) => Partial<TableFields>) =>
    void editor.changeTable(id, makeChange);

  async function moveTo(areaId: DiningAreaId) {
    // The view follows the table only after a true answer; otherwise the panel stays on the area
    // shown.
    if (await editor.moveTableToArea(id, areaId)) onMoved(areaId);
  }
  async function duplicate() {
    const copyId = await editor.duplicateTable(id);
    // Selects the copy, so that the next edits apply to it and not to the original. Without an id
    // the selection stays.
    if (copyId) onSelect(copyId);
  }
  async function remove() {
    if (await editor.removeTable(id)) onSelect(null);
  }

  // The number field has the number as its key: when that changes, the field mounts again and
  // shows it. Without the key it would keep the text typed before.
  return (
    <SectionCard title={table.label}>
      <div className={styles.fields}>
        <CommittedNumber
          key={number}
          label="Número"
          value={number}
          onCommit={(next) => change(() => ({ number: next }))}
        />
        <SelectField
          label="Zona"
          options={editor.areas.map((area) => ({ value: area.id, label: area.name }))}
          value={table.areaId}
          onChange={moveTo}
        />
        <SelectField
          label="Forma"
          options={tableShapes.map((value) => ({ value, label: tableShapeLabel(value) }))}
          value={shape}
          onChange={(next) => change((current) => reshaped(current, next))}
        />
        <SeatsEditor table={table} onChange={change} />
        <SizeSteppers
          labels={["Ancho", "Alto"]}
          piece={table}
          minSide={minTableSide}
          onChange={change}
        />
        <ActionButton
          label="Girar 45 grados"
          icon={RotateCw}
          variant="secondary"
          onClick={() => change(({ rotation }) => ({ rotation: rotatePiece(rotation) }))}
        />
        <ActionButton label="Duplicar" icon={Copy} variant="secondary" onClick={duplicate} />
        <ActionButton label="Quitar mesa" icon={Trash2} variant="danger" onClick={remove} />
      </div>
    </SectionCard>
  );
}

interface SeatsEditorProps {
  table: DiningTable;
  onChange: (change: (current: TableFields) => Partial<TableFields>) => void;
}

function SeatsEditor({ table, onChange }: SeatsEditorProps) {
  const { shape, seats, seatsBySide } = table;
  // A shape without chairs by side has one count for the whole table, between the limits in
  // seatLimits.
  if (!hasSeatsBySide(shape)) {
    return (
      <Stepper
        label="Sillas"
        value={seats}
        min={seatLimits.min}
        max={seatLimits.max}
        onStep={(by) => onChange((current) => withMoreSeats(current, by))}
      />
    );
  }
  // Worked out from the shape and the total as well, since a table may have no chairs by side
  // stored yet.
  const sides = seatsBySideOf(shape, seats, seatsBySide);
  const total = seatTotal(sides);
  // A side that holds all the chairs stops at 1, so the table can't lose its last one. With 4 on
  // top and none elsewhere, top has min 1; with 2 on top and 2 at the bottom, either may go down
  // to 0. withMoreSeatsAt applies the same bound to the current table, which covers presses made
  // before the panel is drawn again.
  return (
    <fieldset className={styles.fields}>
      <legend className={styles.legend}>Sillas por lado ({total} en total)</legend>
      {tableSides.map((side) => (
        <Stepper
          key={side}
          label={tableSideLabels[side]}
          value={sides[side]}
          min={sides[side] === total ? 1 : 0}
          max={seatLimits.perSide}
          onStep={(by) => onChange((current) => withMoreSeatsAt(current, side, by))}
        />
      ))}
    </fieldset>
  );
}
