/*
 * Holds the typed edits over the stored record and saves the differences, one settings group after
 * another. A company save first judges the RUC and, if it changed, registers it with the backend;
 * only then does the record get the changes. Once a group is saved its edits are dropped, so its
 * fields show the record again. Saving and picking a logo are separate actions that clear each
 * other's error, since the form shows a single one.
 */
import { useState } from "react";
import { useSession } from "#app/session";
import { errorMessage } from "#app/widgets/errorMessage";
import { showToast } from "#app/widgets/toasts";
import { useAction } from "#app/widgets/useAction";
import { useBriefly } from "#app/widgets/useBriefly";
import { compressImageFile } from "#catalog/photos/compressImage";
import type { Tenant } from "#core/db/records/tenant";
import { registerTaxId } from "./registerTaxId";
import {
  changedSettings,
  hasChangedSettings,
  type SettingsForm,
  type SettingsGroup,
  settingsFormOf,
  settingsGroups,
  type TenantChanges,
  taxIdProblem,
} from "./settingsFormRules";

export type BusinessSettingsForm = ReturnType<typeof useBusinessSettingsForm>;

/**
 * The store's settings while somebody changes them. It keeps only what was typed: every other field shows the record,
 * also after another device changed it.
 */
export function useBusinessSettingsForm(
  store: Tenant,
  onSaveTenant: (changes: TenantChanges) => Promise<void>,
) {
  const { isReadOnly } = useSession();
  const [edits, setEdits] = useState<Partial<SettingsForm>>({});
  const [logoSizeKb, setLogoSizeKb] = useState<number | null>(null);
  const [isSaved, setIsSaved] = useBriefly(3000);
  const stored = settingsFormOf(store);
  const values: SettingsForm = { ...stored, ...edits };

  /** Whoever types the stored text again has changed nothing. */
  const change = (changes: Partial<SettingsForm>) =>
    setEdits((current) => without({ ...current, ...changes }, stored));

  // Edits are dropped last: if a step throws, what was typed stays in the form for another try.
  async function saveGroup(group: SettingsGroup) {
    const changed = changedSettings(values, store, group);
    const changes = group === "company" ? await companyChanges(changed) : changed;
    if (Object.keys(changes).length > 0) await onSaveTenant(changes);
    // These are the values from when the save began. A field that was typed on meanwhile differs
    // from them and stays an edit.
    const saved = settingsGroups[group].map((field) => [field, values[field]]);
    setEdits((current) => without(current, Object.fromEntries(saved)));
  }

  // Judges the RUC even when it wasn't touched, and throws before anything of the group is stored.
  // The backend's answer is spread after `changes`, so it replaces the typed number. A missing
  // business type is filled in here, which can make a save necessary though no field changed.
  async function companyChanges(changes: TenantChanges): Promise<TenantChanges> {
    const problem = taxIdProblem(values.taxId, store);
    if (problem) throw new Error(problem);
    return {
      ...changes,
      ...(changes.taxId && { taxId: await registerTaxId(store.id, changes.taxId) }),
      ...(!store.businessType && { businessType: "PANADERIA" }),
    };
  }

  const save = useAction(async (groups: readonly SettingsGroup[], onSaved?: () => void) => {
    keepLogo.clearError();
    setIsSaved(false);
    // The groups run in order, and the first failure ends the loop: if the company fails in
    // `saveAll`, the appearance is already stored.
    for (const group of groups) {
      await saveGroup(group).catch((cause: unknown) => {
        throw new Error(errorMessage(cause, failureTexts[group]), { cause });
      });
    }
    setIsSaved(true);
    onSaved?.();
  });

  const keepLogo = useAction(async (picture: File) => {
    save.clearError();
    const logo = await compressImageFile(picture, 300, 300, 0.85).catch((cause: unknown) => {
      throw new Error("No se pudo procesar el logo. Intente con otra imagen.", { cause });
    });
    // The picture only becomes an edit here; it is stored with the appearance group.
    change({ logoUrl: logo.dataUrl });
    setLogoSizeKb(logo.sizeKb);
  });

  return {
    values,
    change,
    keepLogo,
    removeLogo() {
      // An empty text, not a dropped edit, which would bring the stored logo back.
      // `changedSettings` turns it into undefined, so the logo is removed.
      change({ logoUrl: "" });
      setLogoSizeKb(null);
    },
    logoSizeKb,
    isDirty: !isReadOnly && hasChangedSettings(values, store),
    saveAppearance: () => save.run(["appearance"], tellSaved),
    saveCompany: () => save.run(["company"], tellSaved),
    /** Runs `onSaved` only once everything is stored. */
    saveAll: (onSaved?: () => void) => save.run(["appearance", "company"], onSaved),
    isSaving: save.isRunning,
    isSaved,
    error: save.error ?? keepLogo.error,
  };
}

/** Their buttons stand far below the header, where it says so. */
const tellSaved = () => void showToast("Cambios guardados");

const failureTexts: Record<SettingsGroup, string> = {
  appearance: "Error al guardar el nombre y la apariencia.",
  company: "Error al guardar la configuracion del negocio.",
};

/** The edits that say something else. */
const without = (edits: Partial<SettingsForm>, said: Partial<SettingsForm>) =>
  Object.fromEntries(
    Object.entries(edits).filter(([field, value]) => value !== said[field as keyof SettingsForm]),
  ) as Partial<SettingsForm>;
