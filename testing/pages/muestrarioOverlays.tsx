import { ImagePlus, Tag, Trash2 } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { ActionMenu } from "#app/widgets/ActionMenu";
import { BootSplash } from "#app/widgets/BootSplash";
import { BottomSheet } from "#app/widgets/BottomSheet";
import { popBackHandler } from "#app/widgets/backClose";
import { ConfirmDialog } from "#app/widgets/ConfirmDialog";
import { FieldGrid } from "#app/widgets/Field";
import { FormDialog } from "#app/widgets/FormDialog";
import { SegmentedField } from "#app/widgets/MobileSegmented";
import { ModalShell } from "#app/widgets/ModalShell";
import { SectionCard } from "#app/widgets/SectionCard";
import { SelectField } from "#app/widgets/SelectField";
import { MoneyField, NumberField, TextField } from "#app/widgets/TextField";
import { showToast, type ToastKind } from "#app/widgets/toasts";
import { useAction } from "#app/widgets/useAction";
import styles from "./muestrario.module.css";

// Tests press "back" the way the shells do, and let a save take as long as they like.
declare global {
  interface Window {
    muestrario: { pressBack: () => boolean; finishSaving: (problem?: string) => void };
  }
}
window.muestrario = { pressBack: popBackHandler, finishSaving: () => {} };

const waitForTest = () =>
  new Promise<void>((resolve, reject) => {
    window.muestrario.finishSaving = (problem) =>
      problem ? reject(new Error(problem)) : resolve();
  });

type OpenOverlay = "form" | "confirm" | "sheet" | "saving" | "start" | null;

export function Overlays() {
  const [open, setOpen] = useState<OpenOverlay>(null);
  const close = () => setOpen(null);
  const toast = (kind: ToastKind, message: string) => showToast(message, kind);
  return (
    <SectionCard title="Diálogos y avisos">
      <div className={styles.row}>
        <ActionButton label="Nuevo producto" onClick={() => setOpen("form")} />
        <ActionButton label="Anular venta" variant="danger" onClick={() => setOpen("confirm")} />
        <ActionButton label="Abrir hoja" variant="secondary" onClick={() => setOpen("sheet")} />
        <ActionButton label="Guardar lento" variant="secondary" onClick={() => setOpen("saving")} />
        <ActionButton label="Ver arranque" variant="secondary" onClick={() => setOpen("start")} />
        <ActionButton
          label="Aviso"
          variant="secondary"
          onClick={() => toast("SUCCESS", "Venta guardada")}
        />
        <ActionButton
          label="Aviso de error"
          variant="secondary"
          onClick={() => toast("ERROR", "La impresora no responde. Revise el cable.")}
        />
      </div>
      {open === "form" && <ProductDialog onClose={close} />}
      {open === "confirm" && <VoidDialog onClose={close} />}
      {open === "saving" && <SlowDialog onClose={close} />}
      {open === "start" && (
        <button type="button" aria-label="Terminar el arranque" onClick={close}>
          <BootSplash />
        </button>
      )}
      <BottomSheet isOpen={open === "sheet"} onClose={close} label="Filtros">
        <LayerTower depth={1} />
      </BottomSheet>
    </SectionCard>
  );
}

function ProductDialog({ onClose }: { onClose: () => void }) {
  const [name, setName] = useState("Empanada de carne");
  const [saleMode, setSaleMode] = useState("unit");
  const [price, setPrice] = useState("1.90");
  const save = useAction(async () => {
    showToast(`${name} se guardó`);
    onClose();
  });
  return (
    <FormDialog
      title="Nuevo producto"
      icon={Tag}
      submitLabel="Guardar producto"
      canSubmit={name !== ""}
      action={save}
      onClose={onClose}
      wide
    >
      <div className={styles.photoForm}>
        <button type="button" className={styles.photo}>
          <ImagePlus size={20} />
          Agregar foto
        </button>
        <div className={styles.stack}>
          <TextField label="Nombre" value={name} onChange={setName} />
          <FieldGrid>
            <TextField
              label="Código de barras"
              isOptional
              placeholder="Escanee o escriba"
              value=""
              onChange={() => {}}
            />
            <SelectField
              label="Categoría"
              options={[{ value: "snacks", label: "Bocaditos" }]}
              value="snacks"
              onChange={() => {}}
            />
          </FieldGrid>
          <SegmentedField
            label="¿Cómo se vende?"
            options={[
              { value: "unit", label: "Por unidad" },
              { value: "size", label: "Por tamaño" },
              { value: "weight", label: "Por peso" },
            ]}
            value={saleMode}
            onChange={setSaleMode}
          />
          <FieldGrid>
            <MoneyField label="Costo" value="2.10" onChange={() => {}} />
            <MoneyField
              label="Precio de venta"
              value={price}
              onChange={setPrice}
              error={price === "1.90" ? "El precio queda por debajo del costo." : null}
            />
          </FieldGrid>
          <FieldGrid>
            <NumberField label="Stock inicial" unit="und" value="24" onChange={() => {}} />
            <NumberField
              label="Stock mínimo"
              unit="und"
              value="6"
              onChange={() => {}}
              hint="Le avisamos cuando baje de aquí."
            />
          </FieldGrid>
        </div>
      </div>
    </FormDialog>
  );
}

function VoidDialog({ onClose }: { onClose: () => void }) {
  const act = useAction(async () => {
    throw new Error("La venta ya está declarada. Emita una nota de crédito.");
  });
  return (
    <ConfirmDialog
      title="¿Anular la venta B001-000482?"
      icon={Trash2}
      confirmLabel="Anular venta"
      isDanger
      action={act}
      onClose={onClose}
    >
      Los productos vuelven al stock y el efectivo sale de la caja. No se puede deshacer.
    </ConfirmDialog>
  );
}

function SlowDialog({ onClose }: { onClose: () => void }) {
  const save = useAction(async () => {
    await waitForTest();
    onClose();
  });
  return (
    <FormDialog title="Guardar lento" submitLabel="Guardar" action={save} onClose={onClose}>
      <TextField label="Nota" value="" onChange={() => {}} />
    </FormDialog>
  );
}

/** Opens one dialog from inside another, as deep as one likes. */
function LayerTower({ depth }: { depth: number }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <ActionButton label={`Abrir capa ${depth}`} onClick={() => setIsOpen(true)} />
      {isOpen && (
        <ModalShell id={`layer-${depth}`} title={`Capa ${depth}`} onClose={() => setIsOpen(false)}>
          <div className={styles.row}>
            <LayerTower depth={depth + 1} />
            <ActionMenu
              label="Más acciones"
              items={[{ label: "Saludar", onSelect: () => showToast("Hola") }]}
            />
            <ActionButton
              label="Avisar"
              variant="secondary"
              onClick={() => showToast(`Aviso de la capa ${depth}`)}
            />
          </div>
        </ModalShell>
      )}
    </>
  );
}
