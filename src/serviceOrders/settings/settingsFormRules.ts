import {
  defaultServiceConditions,
  type ServiceSettings,
  serviceConditionsText,
  validateServiceSettings,
} from "../orders/serviceSettingsRules";

/** The workshop's settings as typed. */
export interface ServiceSettingsForm {
  readonly unclaimedDays: string;
  readonly abandonDays: string;
  readonly conditions: string;
  /** The last days that were a number: while others are typed, the printed conditions name these. */
  readonly namedDays: number;
}

export const serviceSettingsForm = (settings: ServiceSettings): ServiceSettingsForm => ({
  unclaimedDays: String(settings.unclaimedDays),
  abandonDays: String(settings.abandonDays),
  conditions: serviceConditionsText(settings),
  namedDays: settings.abandonDays,
});

/** Conditions that nobody wrote himself follow the days. */
export function typeAbandonDays(
  form: ServiceSettingsForm,
  abandonDays: string,
): ServiceSettingsForm {
  const days = typedDays(abandonDays);
  if (days === null) return { ...form, abandonDays };
  const isStandard = form.conditions === standardConditions(form.namedDays);
  const conditions = isStandard ? standardConditions(days) : form.conditions;
  return { ...form, abandonDays, conditions, namedDays: days };
}

/** The settings to store, or the sentence that says what is wrong. */
export function settingsOfForm(form: ServiceSettingsForm): ServiceSettings {
  const unclaimedDays = daysOf("Aviso de sin recoger", form.unclaimedDays);
  const abandonDays = daysOf("Abandono", form.abandonDays);
  const conditions = form.conditions.trim();
  const isStandard = conditions === standardConditions(abandonDays);
  return validateServiceSettings({
    unclaimedDays,
    abandonDays,
    ...(!isStandard && { conditions }),
  });
}

const standardConditions = (abandonDays: number): string =>
  defaultServiceConditions({ abandonDays });

const typedDays = (text: string): number | null =>
  /^\d{1,4}$/.test(text.trim()) ? Number(text) : null;

function daysOf(label: string, text: string): number {
  const days = typedDays(text);
  if (days === null) throw new Error(`${label}: escribe un número entero de días.`);
  return days;
}
