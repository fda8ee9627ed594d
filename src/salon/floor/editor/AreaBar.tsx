/*
 * Shows the areas as tabs and lets the user add, rename, move and remove them. A single state says
 * what is open, so the row of buttons, the name form and the question before a removal take each
 * other's place. The changes go through the editor, while the parent owns the area on show and
 * hears through onChoose which one comes next.
 */
import { ChevronLeft, ChevronRight, Pencil, Plus, Trash2 } from "lucide-react";
import { type FormEvent, useState } from "react";
import { ActionButton, SubmitButton } from "#app/widgets/ActionButton";
import { IconButton } from "#app/widgets/IconButton";
import { TabBar } from "#app/widgets/TabBar";
import { TextField } from "#app/widgets/TextField";
import type { DiningArea, DiningAreaId } from "#core/db/records/salon";
import { maxAreaNameLength } from "../floorPieceRules";
import styles from "./AreaBar.module.css";
import type { PlanEditor } from "./usePlanEditor";

interface AreaBarProps {
  /**
   * The area on show, which is also the one that renaming, moving and removing act on.
   */
  area: DiningArea;
  editor: PlanEditor;
  /** Shows this area, with nothing selected. */
  onChoose: (areaId: DiningAreaId) => void;
}

/** The areas of the salon. Tables can be dropped on their tabs. */
export function AreaBar({ area, editor, onChoose }: AreaBarProps) {
  const { areas } = editor;
  // Null stands for the row of buttons. ADD and RENAME open the same form, and saveName tells them
  // apart by this value.
  const [open, setOpen] = useState<"ADD" | "RENAME" | "REMOVE" | null>(null);
  // Decides on the arrows: the first area can't go further left, nor the last one further right.
  const place = areas.findIndex(({ id }) => id === area.id);

  async function saveName(name: string) {
    // The area keeps its id and stays on show, so there is nothing to choose afterwards.
    if (open === "RENAME") await editor.renameArea(area.id, name);
    else {
      // Gives the id of the new area, which is then shown. Without an id the area on show stays.
      const areaId = await editor.addArea(name);
      if (areaId) onChoose(areaId);
    }
    // Comes after the waiting, so the form stays on screen until the editor has answered.
    setOpen(null);
  }
  async function remove() {
    setOpen(null);
    // This area is on show already. Choosing it again clears the selection, which could point to a
    // table or piece that goes away with the area. Once the area is gone from the list, the parent
    // shows the first one left.
    onChoose(area.id);
    await editor.removeArea(area.id);
  }

  return (
    <div className={styles.bar}>
      <fieldset aria-label="Zonas" className={styles.tabs}>
        <TabBar
          tabs={areas.map(({ id, name }) => ({ id, label: name }))}
          activeTab={area.id}
          onTabChange={(areaId) => {
            // The form and the question act on whichever area is on show. Left open across a
            // change of tabs, the form would give the new area a name typed for the old one.
            setOpen(null);
            onChoose(areaId);
          }}
        />
      </fieldset>
      {open === null && (
        <>
          <ActionButton
            label="Agregar zona"
            icon={Plus}
            variant="secondary"
            onClick={() => setOpen("ADD")}
          />
          <IconButton
            icon={Pencil}
            label="Renombrar zona"
            framed
            onClick={() => setOpen("RENAME")}
          />
          {place > 0 && (
            <IconButton
              icon={ChevronLeft}
              label="Mover zona a la izquierda"
              framed
              onClick={() => editor.moveArea(area.id, -1)}
            />
          )}
          {place < areas.length - 1 && (
            <IconButton
              icon={ChevronRight}
              label="Mover zona a la derecha"
              framed
              onClick={() => editor.moveArea(area.id, 1)}
            />
          )}
          <IconButton icon={Trash2} label="Quitar zona" framed onClick={() => setOpen("REMOVE")} />
        </>
      )}
      {(open === "ADD" || open === "RENAME") && (
        <AreaNameForm
          startsWith={open === "RENAME" ? area.name : ""}
          onSave={saveName}
          onCancel={() => setOpen(null)}
        />
      )}
      {open === "REMOVE" && (
        <div className={styles.question}>
          <p role="status">¿Quitar la zona {area.name} con sus mesas y decoración?</p>
          <ActionButton label="Sí, quitar zona" variant="danger" onClick={remove} />
          <ActionButton label="Cancelar" variant="secondary" onClick={() => setOpen(null)} />
        </div>
      )}
    </div>
  );
}

interface AreaNameFormProps {
  startsWith: string;
  /**
   * The result isn't waited for here; the parent closes the form when saving is done.
   */
  onSave: (name: string) => void;
  onCancel: () => void;
}

/**
 * Keeps the name to itself while it is typed. startsWith counts only when the form appears, which
 * is enough: the buttons that open it are hidden while it is open, so it can't switch between
 * adding and renaming without being closed first.
 */
function AreaNameForm({ startsWith, onSave, onCancel }: AreaNameFormProps) {
  const [name, setName] = useState(startsWith);
  function submit(event: FormEvent) {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault();
    onSave(name);
  }
  return (
    <form className={styles.question} onSubmit={submit}>
      <TextField
        label="Nombre de la zona"
        value={name}
        maxLength={maxAreaNameLength}
        autoFocus
        onChange={setName}
      />
      <SubmitButton label="Guardar zona" />
      <ActionButton label="Cancelar" variant="secondary" onClick={onCancel} />
    </form>
  );
}
