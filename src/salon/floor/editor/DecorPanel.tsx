/*
 * Shows what can be changed about the selected piece of decor: a text where its kind takes one,
 * its two sizes, its rotation and whether it stays. The panel keeps no copy of the piece. It asks
 * the editor for each change and shows whatever piece it is given next.
 */
import { RotateCw, Trash2 } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { SectionCard } from "#app/widgets/SectionCard";
import type { FloorDecor } from "#core/db/records/salon";
import type { DecorFields } from "../floorPieceRules";
import {
  decorLabel,
  hasDecorText,
  isLinearDecor,
  minDecorSide,
  rotatePiece,
} from "../floorPlanRules";
import { CommittedText, SizeSteppers } from "./PanelFields";
import styles from "./PlanPanel.module.css";
import type { PlanEditor } from "./usePlanEditor";

interface DecorPanelProps {
  piece: FloorDecor;
  editor: PlanEditor;
  /**
   * Called once the piece is gone; the parent clears the selection then.
   */
  onRemoved: () => void;
}

/** What can be said of the wall, door or plant that is selected. */
export function DecorPanel({ piece, editor, onRemoved }: DecorPanelProps) {
  // A missing text counts as empty. The text is also the key of its field, so when the stored one
  // changes the field starts afresh with it.
  const { id, kind, text = "" } = piece;
  // A change is a function of the current fields, which the editor passes in, so a turn or a new
  // size doesn't lean on the values last rendered. Nothing here depends on the outcome, hence the
  // void.
  const change = (makeChange: (current: DecorFields) => Partial<DecorFields>) =>
    void editor.changeDecor(id, makeChange);

  async function remove() {
    // If the editor refuses, the piece stays selected and the panel open.
    if (await editor.removeDecor(id)) onRemoved();
  }

  return (
    <SectionCard title={decorLabel(kind)}>
      <div className={styles.fields}>
        {hasDecorText(kind) && (
          <CommittedText
            key={text}
            label={kind === "LABEL" ? "Texto" : "Nombre"}
            value={text}
            onCommit={(next) => change(() => ({ text: next }))}
          />
        )}
        <SizeSteppers
          labels={isLinearDecor(kind) ? ["Largo", "Grosor"] : ["Ancho", "Alto"]}
          piece={piece}
          minSide={minDecorSide}
          onChange={change}
        />
        <ActionButton
          label="Girar 45 grados"
          icon={RotateCw}
          variant="secondary"
          onClick={() => change(({ rotation }) => ({ rotation: rotatePiece(rotation) }))}
        />
        <ActionButton label="Quitar" icon={Trash2} variant="danger" onClick={remove} />
      </div>
    </SectionCard>
  );
}
