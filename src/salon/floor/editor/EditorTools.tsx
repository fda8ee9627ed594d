/*
 * Offers a chip for each table shape and each kind of decor, and two buttons for the zoom. It
 * holds no state: a press goes to the parent, which adds the piece or sets the zoom and passes the
 * new zoom back in. The zoom moves along zoomSteps, one step for each press.
 */
import { ZoomIn, ZoomOut } from "lucide-react";
import { FilterChip } from "#app/widgets/FilterChip";
import { IconButton } from "#app/widgets/IconButton";
import type { DecorKind, TableShape } from "#core/db/records/salon";
import { decorKinds, decorLabel, tableShapeLabel, tableShapes } from "../floorPlanRules";
import styles from "./EditorTools.module.css";
import { zoomSteps } from "./planEditRules";

interface EditorToolsProps {
  /**
   * A factor, shown in percent: 1 reads as 100 %.
   */
  zoom: number;
  onZoom: (zoom: number) => void;
  onAddTable: (shape: TableShape) => void;
  onAddDecor: (kind: DecorKind) => void;
}

/** What can be put on the plan, and how near it is looked at. */
export function EditorTools({ zoom, onZoom, onAddTable, onAddDecor }: EditorToolsProps) {
  // Looked up by value, so the zoom has to be one of zoomSteps, the value a parent starts with
  // included. For another number the place would be -1, and the only way on would lead to the
  // first step.
  const place = zoomSteps.indexOf(zoom);
  // Counts on zoomSteps running from far to near. Beyond either end the index gives undefined,
  // which disables the button on that side.
  const [farther, nearer] = [zoomSteps[place - 1], zoomSteps[place + 1]];
  return (
    <div className={styles.tools}>
      <fieldset aria-label="Agregar mesa" className={styles.row}>
        <span className={styles.caption}>Agregar mesa</span>
        {tableShapes.map((shape) => (
          <FilterChip
            key={shape}
            label={`Mesa ${tableShapeLabel(shape).toLowerCase()}`}
            onClick={() => onAddTable(shape)}
          />
        ))}
      </fieldset>
      <fieldset aria-label="Agregar decoración" className={styles.row}>
        <span className={styles.caption}>Agregar decoración</span>
        {decorKinds.map((kind) => (
          <FilterChip key={kind} label={decorLabel(kind)} onClick={() => onAddDecor(kind)} />
        ))}
      </fieldset>
      <fieldset aria-label="Acercar" className={styles.zoom}>
        <IconButton
          icon={ZoomOut}
          label="Alejar"
          disabled={farther === undefined}
          onClick={() => farther && onZoom(farther)}
        />
        <output aria-label="Zoom">{zoom * 100} %</output>
        <IconButton
          icon={ZoomIn}
          label="Acercar"
          disabled={nearer === undefined}
          onClick={() => nearer && onZoom(nearer)}
        />
      </fieldset>
    </div>
  );
}
