/*
 * Lets a store set its two day limits and the conditions printed on its orders. The fields hold
 * plain text while someone types; settingsOfForm turns that text into settings, or throws a
 * sentence to show, only when the form is submitted. A save stores the settings, rebuilds the form
 * from them, and then waits for the frame to take in the new store record. Two flags follow this:
 * isChanged holds back leaving with unsaved edits, and isSaved shows the success notice until the
 * next edit.
 */
import { type FormEvent, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton, SubmitButton } from "#app/widgets/ActionButton";
import { FieldGrid } from "#app/widgets/Field";
import { FormButtons } from "#app/widgets/FormButtons";
import { Notice } from "#app/widgets/Notice";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { SectionCard } from "#app/widgets/SectionCard";
import { TextareaField } from "#app/widgets/TextareaField";
import { NumberField } from "#app/widgets/TextField";
import { UnsavedPageQuestion } from "#app/widgets/UnsavedQuestion";
import { useAction } from "#app/widgets/useAction";
import { maxConditionsLength, normalizeServiceSettings } from "../orders/serviceSettingsRules";
import styles from "./ServiceSettingsPage.module.css";
import { serviceSettingsForm, settingsOfForm, typeAbandonDays } from "./settingsFormRules";

interface ServiceSettingsPageProps {
  /** Resolves once the frame knows the store's new record. */
  onStoreChanged: () => Promise<void>;
  onBack: () => void;
}

/** When a device that nobody picks up is given up, and what is printed on its order. */
export function ServiceSettingsPage({ onStoreChanged, onBack }: ServiceSettingsPageProps) {
  const { user, store, storeId } = useSession();
  // The function form runs on the first render only, so a store record that is refreshed later
  // doesn't overwrite what is being typed.
  const [form, setForm] = useState(() =>
    serviceSettingsForm(normalizeServiceSettings(store?.serviceSettings)),
  );
  const [isSaved, setIsSaved] = useState(false);
  const [isChanged, setIsChanged] = useState(false);

  const save = useAction(async () => {
    // Throws on bad input, before anything is sent, so a wrong number of days leaves the stored
    // settings and the typed text alone.
    const settings = settingsOfForm(form);
    await serviceRegistry.approvals.saveServiceSettings(storeId, settings, user);
    // Shows what was stored rather than what was typed: "030" days reads "30" afterwards, and
    // spaces around the conditions are gone.
    setForm(serviceSettingsForm(settings));
    // Cleared before the refresh, because the settings are stored by now: if the refresh fails,
    // the page still doesn't count as unsaved. The success notice does wait for the refresh.
    setIsChanged(false);
    await onStoreChanged();
    setIsSaved(true);
  });

  // The fields all report here, so an edit after a save takes back the success notice, and an edit
  // after a failed save removes its error.
  function change(next: typeof form) {
    setForm(next);
    setIsChanged(true);
    setIsSaved(false);
    save.clearError();
  }

  function submit(event: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    void save.run();
  }

  return (
    <PageContainer>
      <PageHeader
        title="Ajustes del servicio técnico"
        backLabel="Volver a órdenes"
        onBack={onBack}
      />
      <form className={styles.form} onSubmit={submit} noValidate>
        <SectionCard title="Plazos">
          <FieldGrid>
            <NumberField
              label="Sin recoger a los"
              unit="días"
              inputMode="numeric"
              value={form.unclaimedDays}
              onChange={(unclaimedDays) => change({ ...form, unclaimedDays })}
            />
            <NumberField
              label="Abandono desde los"
              unit="días"
              inputMode="numeric"
              value={form.abandonDays}
              onChange={(text) => change(typeAbandonDays(form, text))}
            />
          </FieldGrid>
          <p className={styles.note}>
            El costo de revisión se pone en cada orden, con Agregar línea.
          </p>
        </SectionCard>
        <SectionCard title="Condiciones de la orden de recepción">
          <TextareaField
            label="Texto impreso"
            placeholder="Una condición por línea"
            rows={12}
            maxLength={maxConditionsLength}
            hint={`${form.conditions.length} / ${maxConditionsLength}`}
            value={form.conditions}
            onChange={(conditions) => change({ ...form, conditions })}
          />
        </SectionCard>
        <FormButtons error={save.error}>
          {isSaved && <Notice variant="success">Ajustes guardados.</Notice>}
          <ActionButton
            label="Volver"
            variant="secondary"
            isBusy={save.isRunning}
            onClick={onBack}
          />
          <SubmitButton
            label={save.isRunning ? "Guardando..." : "Guardar ajustes"}
            isBusy={save.isRunning}
          />
        </FormButtons>
      </form>
      <UnsavedPageQuestion isHolding={isChanged} />
    </PageContainer>
  );
}
