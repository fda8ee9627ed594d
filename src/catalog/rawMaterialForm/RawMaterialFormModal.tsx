import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { FieldGrid, FieldHeading, FieldNote } from "#app/widgets/Field";
import { FormDialog } from "#app/widgets/FormDialog";
import { SelectField } from "#app/widgets/SelectField";
import { MoneyField, NumberField, TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { RawMaterial } from "#core/db/records/product";
import { otherUnitError } from "#stock/itemEditRules";
import {
  type MaterialDraft,
  materialCategories,
  materialDraft,
  materialDraftErrors,
  materialPayload,
  materialUnits,
  newMaterialDraft,
  noPackage,
  packageTypes,
} from "./rawMaterialFormRules";

interface RawMaterialFormModalProps {
  /** Null for a new one. */
  materialToEdit: RawMaterial | null;
  onClose: () => void;
  /** The form closes once it is done. */
  onSaved: () => Promise<void>;
  /** Once the new one is in the lists and the form is closed. */
  onCreated?: ((material: RawMaterial) => void) | undefined;
}

/** An ingredient or a supply. Filled once: another device may change the record while somebody types. */
export function RawMaterialFormModal(props: RawMaterialFormModalProps) {
  const { materialToEdit, onClose, onSaved } = props;
  const { storeId } = useSession();
  const [opened] = useState(() =>
    materialToEdit ? { id: materialToEdit.id, draft: materialDraft(materialToEdit) } : null,
  );
  const [draft, setDraft] = useState(opened?.draft ?? newMaterialDraft);
  const [showsErrors, setShowsErrors] = useState(false);
  const found = materialDraftErrors(draft, opened?.draft ?? null);
  const errors = showsErrors ? found : {};
  const { unit, packageType } = draft;
  const recipes = useLiveQuery(() => serviceRegistry.inventory.getRecipes(storeId), [storeId]);
  const unitError = materialToEdit
    ? otherUnitError(materialToEdit, unit, recipes ?? [])
    : undefined;

  const save = useAction(async () => {
    setShowsErrors(true);
    if (unitError || Object.keys(found).length > 0) return;
    const saved = await serviceRegistry.inventory.saveRawMaterial({
      materialPayload: materialPayload(draft),
      materialToEdit: opened && { id: opened.id, opened: materialPayload(opened.draft) },
      tenantId: storeId,
    });
    await onSaved();
    onClose();
    if (!opened) props.onCreated?.(saved);
  }, "Error al guardar el insumo en la base de datos.");

  /** What ties a text field to the draft. */
  const field = (name: Exclude<keyof MaterialDraft, "unit">) => ({
    value: draft[name],
    onChange: (text: string) => setDraft((current) => ({ ...current, [name]: text })),
    error: errors[name],
  });

  return (
    <FormDialog
      title={opened ? "Editar Insumo / Materia Prima" : "Nuevo Insumo / Materia Prima"}
      submitLabel={opened ? "Guardar Cambios" : "Crear Insumo"}
      action={save}
      onClose={onClose}
    >
      <p>
        {opened
          ? "Actualizar costos y umbrales de alerta"
          : "Registrar nuevo ingrediente para el taller y recetas"}
      </p>
      <TextField
        label="Nombre del Insumo *"
        placeholder="Ej: Huevos de Granja, Harina Pastelera, etc."
        {...field("name")}
      />
      <FieldGrid>
        <SelectField
          label="Categoria"
          options={choices(materialCategories, opened?.draft.category)}
          {...field("category")}
        />
        <SelectField
          label="Unidad de Medida"
          options={Object.entries(materialUnits).map(([value, label]) => ({
            value: value as RawMaterial["unitOfMeasure"],
            label,
          }))}
          value={unit}
          onChange={(chosen) => setDraft((current) => ({ ...current, unit: chosen }))}
          error={unitError}
        />
      </FieldGrid>
      <FieldHeading title="Presentacion / Empaque (Opcional)">
        <FieldNote hint="Ej: Sacos de 50 kg, Cajas de 180 unid" />
      </FieldHeading>
      <FieldGrid>
        <SelectField
          label="Tipo de Empaque"
          options={choices(packageTypes, opened?.draft.packageType).map((choice) =>
            choice.value === noPackage
              ? { ...choice, label: "Ninguno (A granel / Directo)" }
              : choice,
          )}
          {...field("packageType")}
        />
        {packageType !== noPackage && (
          <NumberField
            label={`Contenido por ${packageType} (${unit})`}
            countedIn={unit}
            placeholder="Ej: 50.00"
            {...field("packageContent")}
          />
        )}
      </FieldGrid>
      <FieldGrid>
        <MoneyField
          label={`Costo Unitario (S/ por ${unit}) *`}
          placeholder="0.00"
          {...field("cost")}
        />
        <NumberField
          label={`Alerta Stock Minimo (${unit})`}
          countedIn={unit}
          placeholder="10.00"
          {...field("minimum")}
        />
      </FieldGrid>
      {!opened && (
        <NumberField
          label={`Stock Inicial en Almacen (${unit})`}
          countedIn={unit}
          placeholder="0.00"
          hint="Puedes dejarlo en 0 e ingresar la cantidad luego mediante la factura de recepcion de mercaderia."
          {...field("stock")}
        />
      )}
    </FormDialog>
  );
}

/** Also what the record has from elsewhere, so that it stays unless somebody picks another one. */
const choices = (known: readonly string[], stored = known[0] ?? "") =>
  [...new Set([...known, stored])].map((value) => ({ value, label: value }));
