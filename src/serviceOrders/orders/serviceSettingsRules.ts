import type { Tenant } from "#core/db/records/tenant";

/** What a workshop decides for itself. */
export type ServiceSettings = NonNullable<Tenant["serviceSettings"]>;

const standard = { unclaimedDays: 30, abandonDays: 90 } as const;
export const maxConditionsLength = 2000;

const isDayCount = (value: unknown): value is number =>
  typeof value === "number" && Number.isSafeInteger(value) && value >= 1 && value <= 3650;

/** The stored settings; what is missing or makes no sense becomes the standard. */
export function normalizeServiceSettings(
  stored: Partial<ServiceSettings> | null | undefined,
): ServiceSettings {
  const { unclaimedDays, abandonDays, conditions } = stored ?? {};
  const unclaimed = isDayCount(unclaimedDays) ? unclaimedDays : standard.unclaimedDays;
  const abandon = isDayCount(abandonDays) ? abandonDays : standard.abandonDays;
  const text =
    typeof conditions === "string" ? conditions.trim().slice(0, maxConditionsLength) : "";
  return {
    unclaimedDays: unclaimed,
    abandonDays: Math.max(unclaimed, abandon),
    ...(text && { conditions: text }),
  };
}

/** The settings as they are stored, or the sentence that says what is wrong. */
export function validateServiceSettings(input: ServiceSettings): ServiceSettings {
  const { unclaimedDays, abandonDays } = input;
  const conditions = input.conditions?.trim();
  if (!isDayCount(unclaimedDays) || !isDayCount(abandonDays)) {
    throw new Error("Los dias deben ser un entero de 1 a 3650.");
  }
  if (abandonDays < unclaimedDays) {
    throw new Error("El abandono no puede llegar antes del aviso de sin recoger.");
  }
  if (conditions && conditions.length > maxConditionsLength) {
    throw new Error(`Las condiciones pasan de ${maxConditionsLength} caracteres.`);
  }
  return { unclaimedDays, abandonDays, ...(conditions && { conditions }) };
}

/** What is printed on every order. */
export const serviceConditionsText = (settings: ServiceSettings): string =>
  settings.conditions ?? defaultServiceConditions(settings);

export const defaultServiceConditions = ({
  abandonDays,
}: Pick<ServiceSettings, "abandonDays">): string =>
  [
    "Respalde sus fotos y archivos antes de dejar el equipo. No respondemos por la información guardada.",
    "Si no acepta el presupuesto o el equipo no tiene arreglo, solo paga la revisión, si se cobró.",
    "La garantía cubre solo la reparación y el repuesto cambiado. Se pierde por golpes, humedad o si otra persona abre el equipo.",
    "Un equipo mojado puede volver a fallar, aunque se haya reparado.",
    "El repuesto que usted trae no tiene garantía; solo cubrimos su instalación.",
    `Recoja su equipo con esta orden. Pasados ${abandonDays} días del aviso de que está listo, se considera abandonado.`,
  ].join("\n");
