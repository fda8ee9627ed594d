/*
 * Puts the plan editor together: the page with its loading and error states, and for the area on
 * show the tabs, the tools, the canvas and a panel for what is selected. All of them share the one
 * editor from usePlanEditor, which holds the tables, the decor and the ways to change them. Only
 * the view is kept here: the chosen area, the selected id and the zoom.
 */
import { type ReactNode, useState } from "react";
import { currentFormFactor } from "#app/widgets/formFactor";
import { Loading } from "#app/widgets/Loading";
import { Notice } from "#app/widgets/Notice";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { usePageBack } from "#app/widgets/usePageBack";
import type { DiningArea, DiningAreaId, DiningTable } from "#core/db/records/salon";
import { AreaBar } from "./AreaBar";
import { DecorPanel } from "./DecorPanel";
import { EditorTools } from "./EditorTools";
import styles from "./FloorPlanEditor.module.css";
import { PlanCanvas } from "./PlanCanvas";
import { TablePanel } from "./TablePanel";
import { type PlanEditor, usePlanEditor } from "./usePlanEditor";

interface FloorPlanEditorProps {
  onBack: () => void;
  /** Stands where there are no areas yet. */
  children: ReactNode;
}

/** Where an administrator lays out areas, tables and decor. There is no button to save: everything counts at once. */
export function FloorPlanEditor({ onBack, children }: FloorPlanEditorProps) {
  const editor = usePlanEditor();
  const goBack = usePageBack(() => {
    // Has to come before onBack, while the field is still on the page and can pass on what was
    // typed.
    leaveField();
    onBack();
  });
  const [chosenArea, setChosenArea] = useState<DiningAreaId | null>(null);
  // The first area stands in while none is chosen, and also when the chosen one has left the list,
  // as after its removal. Without areas this is undefined, and children show once loading has
  // ended without an error.
  const area = editor.areas.find(({ id }) => id === chosenArea) ?? editor.areas[0];
  return (
    <PageContainer>
      <PageHeader title="Editar salón" backLabel="Volver al salón" onBack={goBack} />
      {editor.error && <Notice variant="danger">{editor.error}</Notice>}
      {editor.isLoading && <Loading label="Cargando el plano..." />}
      {area && <AreaPlan area={area} editor={editor} onShowArea={setChosenArea} />}
      {!area && !editor.isLoading && !editor.error && children}
    </PageContainer>
  );
}

/** What is typed counts once its field is left, and a back press leaves none. */
function leaveField(): void {
  // The check leaves out null and focused SVG elements, which aren't HTMLElements and hold no
  // typed text.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}

interface AreaPlanProps {
  area: DiningArea;
  editor: PlanEditor;
  onShowArea: (areaId: DiningAreaId) => void;
}

/**
 * It is rendered without a key, so zoom and selection outlast a change of area. That is why
 * choosing a tab has to clear the selection itself.
 */
function AreaPlan({ area, editor, onShowArea }: AreaPlanProps) {
  // One id serves tables and decor alike, so at most one thing is selected. It may outlast what it
  // points to; then neither list has it and the hint appears.
  const [selectedId, setSelectedId] = useState<string | null>(null);
  // The whole plan is too small for a phone: neither eye nor finger would find a table.
  const [zoom, setZoom] = useState(() => (currentFormFactor() === "PHONE" ? 3 : 1));
  const tables = editor.tables.filter(({ areaId }) => areaId === area.id);
  const decor = editor.decor.filter(({ areaId }) => areaId === area.id);
  // Looked up on each render, so the panel gets the table as the editor now has it. The id is also
  // the panel's key, and selecting another table gives it a new panel.
  const table = tables.find(({ id }) => id === selectedId);
  const piece = decor.find(({ id }) => id === selectedId);

  /** Shows what was just put on the plan; a refusal leaves everything as it is. */
  async function selectNew(adding: Promise<string | undefined>) {
    // Takes a call already under way, so tables and decor can share these steps. The selection
    // waits for the id, which only the editor can give.
    const id = await adding;
    if (id) setSelectedId(id);
  }
  // Follows the table to its new area if the move went through. The selection isn't touched, so a
  // selected table keeps its panel there.
  async function dropOnArea({ id }: DiningTable, areaId: DiningAreaId) {
    if (await editor.moveTableToArea(id, areaId)) onShowArea(areaId);
  }

  return (
    <>
      <AreaBar
        area={area}
        editor={editor}
        onChoose={(areaId) => {
          // Choosing the area already on show keeps the plan and only clears the selection, which
          // AreaBar makes use of before a removal.
          onShowArea(areaId);
          setSelectedId(null);
        }}
      />
      <div className={styles.columns}>
        <div className={styles.plan}>
          <EditorTools
            zoom={zoom}
            onZoom={setZoom}
            onAddTable={(shape) => selectNew(editor.addTable(area.id, shape))}
            onAddDecor={(kind) => selectNew(editor.addDecor(area.id, kind))}
          />
          <PlanCanvas
            tables={tables}
            decor={decor}
            editor={editor}
            zoom={zoom}
            selectedId={selectedId}
            onSelect={setSelectedId}
            onDropOnArea={dropOnArea}
          />
        </div>
        <div aria-live="polite">
          {table && (
            <TablePanel
              key={table.id}
              table={table}
              editor={editor}
              onMoved={onShowArea}
              onSelect={setSelectedId}
            />
          )}
          {piece && (
            <DecorPanel
              key={piece.id}
              piece={piece}
              editor={editor}
              onRemoved={() => setSelectedId(null)}
            />
          )}
          {!table && !piece && (
            <p className={styles.hint}>
              Toca una mesa o una pieza del plano para cambiar sus datos. Arrástrala o usa las
              flechas del teclado para moverla, estírala desde sus esquinas o suelta una mesa en la
              pestaña de otra zona para pasarla allí.
            </p>
          )}
        </div>
      </div>
    </>
  );
}
