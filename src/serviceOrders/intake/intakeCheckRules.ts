import type { ServiceDeviceType } from "#core/db/records/serviceOrder";

interface Choice<Value extends string> {
  readonly value: Value;
  readonly label: string;
}

export const deviceTypeOptions: readonly Choice<ServiceDeviceType>[] = [
  { value: "CELULAR", label: "Celular" },
  { value: "TABLET", label: "Tablet" },
  { value: "LAPTOP", label: "Laptop" },
  { value: "COMPUTADORA", label: "Computadora" },
  { value: "CONSOLA", label: "Consola" },
  { value: "RELOJ", label: "Reloj" },
  { value: "OTRO", label: "Otro" },
];

/** What is looked at when a device comes in. Orders keep the values. */
export const intakeCheckOptions: readonly Choice<string>[] = [
  { value: "ENCIENDE", label: "Enciende" },
  { value: "PANTALLA_ROTA", label: "Pantalla rota" },
  { value: "PANTALLA_RAYADA", label: "Pantalla rayada" },
  { value: "CARCASA_GOLPEADA", label: "Carcasa golpeada" },
  { value: "NO_CARGA", label: "No carga" },
  { value: "BOTONES_FALLAN", label: "Botones fallan" },
  { value: "CAMARA_FALLA", label: "Cámara falla" },
  { value: "AUDIO_FALLA", label: "Audio falla" },
  { value: "SENALES_HUMEDAD", label: "Señales de humedad" },
  { value: "ABIERTO_ANTES", label: "Abierto antes" },
];

/** A check that another version wrote shows as it is stored. */
export const intakeCheckLabel = (check: string): string =>
  intakeCheckOptions.find(({ value }) => value === check)?.label ?? check;

interface CheckedDevice {
  readonly intakeChecks: readonly string[];
  readonly intakeNote?: string;
}

/** How the device was when it came in; empty when nobody noted anything. */
export const intakeStateText = ({ intakeChecks, intakeNote }: CheckedDevice): string =>
  [intakeChecks.map(intakeCheckLabel).join(", "), intakeNote].filter(Boolean).join(". ");
