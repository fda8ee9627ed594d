/*
 * Lets the user choose the logo, the brand colour and the currency symbol of the business. Colour
 * and symbol are edits of the shared form, handed to `change` and saved from elsewhere. The logo
 * takes a path of its own: a picked picture goes straight to the form's `keepLogo` task, whose
 * running state blocks the logo buttons, and `values.logoUrl` decides what is shown afterwards.
 */
import { ImagePlus } from "lucide-react";
import { type ReactNode, useRef } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { ChoiceField } from "#app/widgets/ChoiceField";
import { FieldHeading } from "#app/widgets/Field";
import { FilterChip } from "#app/widgets/FilterChip";
import { SectionCard } from "#app/widgets/SectionCard";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { TextField } from "#app/widgets/TextField";
import { PictureInput } from "#catalog/photos/PictureInput";
import styles from "./BrandingSection.module.css";
import type { SettingsForm } from "./settingsFormRules";
import type { BusinessSettingsForm } from "./useBusinessSettingsForm";

/** The logo, and what marks the business on screen. */
export function BrandingSection({ form }: { form: BusinessSettingsForm }) {
  // The chips and the text field further down edit the same `currencySymbol`. Picking `$` also
  // puts it in the text field, and typing `$` lights its chip; a symbol such as `Q` matches none
  // of the choices, so no chip is lit.
  const { values, change } = form;
  return (
    <SectionCard
      title="Logo & Personalización Visual del Negocio"
      subtitle="Sube el logo de tu empresa (optimizado automáticamente a WebP) y selecciona tu color de marca"
    >
      <div className={styles.content}>
        <Logo form={form} />
        <div className={styles.colours}>
          <ChoiceField
            label="Color Primario de tu Marca"
            options={brandColorOptions}
            value={values.brandColor}
            onChange={(brandColor) => change({ brandColor })}
            layout="tiles"
          />
        </div>
        <div className={styles.part}>
          <FieldHeading title="Símbolo de Moneda" />
          <div className={styles.symbols}>
            {currencySymbolChoices.map((symbol) => (
              <FilterChip
                key={symbol}
                label={symbol}
                isActive={symbol === values.currencySymbol}
                onClick={() => change({ currencySymbol: symbol })}
              />
            ))}
            <div className={styles.otherSymbol}>
              <TextField
                label="Otro símbolo de moneda"
                isLabelHidden
                placeholder="Otro"
                maxLength={8}
                value={values.currencySymbol}
                onChange={(currencySymbol) => change({ currencySymbol })}
              />
            </div>
          </div>
        </div>
      </div>
    </SectionCard>
  );
}

/**
 * Shows the present logo with its actions, or an upload button when there is none. The one
 * `PictureInput` stands outside both branches, so either can open it and it stays mounted when a
 * first logo replaces the upload button.
 */
function Logo({ form }: { form: BusinessSettingsForm }) {
  // `logoSizeKb` can be null although a logo exists, and the badge then shows a general text. A
  // size of 18 reads "18 KB · WebP".
  const { values, keepLogo, logoSizeKb } = form;
  // A read-only session loses the change and remove buttons altogether, while the upload button
  // stays visible but disabled.
  const { isReadOnly } = useSession();
  const field = useRef<HTMLInputElement>(null);
  // Opens the browser's file chooser by clicking the input from code. Browsers want a user gesture
  // for that, so call it directly from a click handler. While no input is attached it does
  // nothing.
  const pick = () => field.current?.click();
  return (
    <div className={styles.part}>
      <FieldHeading title="Logo del Negocio (Aparece en pantalla y en tickets impresos)" />
      <PictureInput field={field} onPick={keepLogo.run} />
      {values.logoUrl ? (
        <div className={styles.logo}>
          <img src={values.logoUrl} alt="Logo del negocio" className={styles.picture} />
          <div className={styles.logoTexts}>
            <p className={styles.logoTitle}>
              <strong>Logo asignado</strong>
              <StatusBadge dot={false}>
                {logoSizeKb === null ? "WebP Optimizado" : `${logoSizeKb} KB · WebP`}
              </StatusBadge>
            </p>
            <p className={styles.hint}>Carga instantánea a 0ms sin saturar la memoria</p>
            {!isReadOnly && (
              <p className={styles.logoActions}>
                <ActionButton
                  label="Cambiar logo"
                  variant="secondary"
                  size="sm"
                  isBusy={keepLogo.isRunning}
                  onClick={pick}
                />
                <ActionButton
                  label="Eliminar"
                  variant="secondary"
                  size="sm"
                  isBusy={keepLogo.isRunning}
                  onClick={form.removeLogo}
                />
              </p>
            )}
          </div>
        </div>
      ) : (
        <button
          type="button"
          className={styles.upload}
          disabled={isReadOnly || keepLogo.isRunning}
          onClick={pick}
        >
          <ImagePlus size={24} />
          {keepLogo.isRunning ? (
            "Comprimiendo logo a WebP ultraligero..."
          ) : (
            <>
              <strong>Subir imagen o logo del negocio</strong>
              <span className={styles.hint}>PNG o JPG (se comprime automáticamente a ~20KB)</span>
            </>
          )}
        </button>
      )}
    </div>
  );
}

/**
 * Shortcuts rather than a closed list, since the text field takes other symbols. They also serve
 * as React keys, so each must be unique.
 */
const currencySymbolChoices = ["S/", "$", "€", "Bs."];

/**
 * `value` has the form's own colour type, so a colour that the form doesn't know fails to compile.
 * It is also written to `data-colour`, where a style rule can select it; the name is just for
 * display, as `rose` is shown as "Rojo".
 */
const withSwatch = (value: SettingsForm["brandColor"], name: string) => ({
  value,
  label: (
    <span className={styles.colour}>
      <span className={styles.swatch} data-colour={value} />
      {name}
    </span>
  ) satisfies ReactNode,
});

/**
 * Built while the module loads, so `withSwatch` has to be defined above it. The components further
 * up may use this list because they run later.
 */
const brandColorOptions = [
  withSwatch("amber", "Ámbar"),
  withSwatch("blue", "Azul"),
  withSwatch("emerald", "Verde"),
  withSwatch("rose", "Rojo"),
  withSwatch("purple", "Violeta"),
  withSwatch("stone", "Pizarra"),
];
