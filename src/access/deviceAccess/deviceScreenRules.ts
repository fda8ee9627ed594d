/*
 * Supplies the wording of the device screens: a first name for a device, a countdown, a platform
 * label, the texts for a blocked device and the outcome of a wipe. The functions keep no state and
 * accept missing values where device details may be absent. The texts are shown to people as they
 * stand, so they are in Spanish.
 */
import { maxDeviceNameLength } from "./accessRequestRules";

interface DeviceSystem {
  readonly osInfo?: string | null | undefined;
  readonly browserInfo?: string | null | undefined;
}

/** What a device is called until somebody names it. */
export function defaultDeviceName({ osInfo, browserInfo }: DeviceSystem): string {
  // Blank parts drop out before joining, so no loose " - " remains: " Windows " and null give
  // "Windows". The cut comes last and covers the joined text, which keeps the suggestion within
  // the length limit.
  const parts = [osInfo, browserInfo].map((part) => part?.trim()).filter(Boolean);
  return (parts.join(" - ") || "Equipo nuevo").slice(0, maxDeviceNameLength);
}

/** "1:02:05" or "1:05". */
export function formatCountdown(seconds: number): string {
  // Fractions are dropped and a time already past stays at zero: 59.9 gives "0:59" and -3 gives
  // "0:00". For 3725 the steps are 1 hour, 125 seconds left over, 2 minutes and 5 seconds, hence
  // "1:02:05".
  const total = Math.max(0, Math.floor(seconds));
  const hours = Math.floor(total / 3600);
  const minutes = Math.floor((total % 3600) / 60);
  const twoDigits = (value: number) => String(value).padStart(2, "0");
  const end = twoDigits(total % 60);
  return hours > 0 ? `${hours}:${twoDigits(minutes)}:${end}` : `${minutes}:${end}`;
}

const platformLabels: Readonly<Record<string, string>> = {
  DESKTOP: "Aplicacion de escritorio",
  ANDROID: "Aplicacion Android",
};

/**
 * Null, undefined and platforms without an entry all count as a browser.
 */
export const platformLabel = (platform: string | null | undefined): string =>
  platformLabels[platform ?? ""] ?? "Navegador";

/** The statuses for which a device shows nothing but itself. */
export type BlockedStatus = "PENDING" | "SUSPENDED" | "REVOKED";

interface StatusTexts {
  readonly title: string;
  readonly label: string;
  readonly message: string;
}

/**
 * The Record type makes the compiler ask for texts here as soon as BlockedStatus gains a status.
 */
export const deviceStatusTexts: Readonly<Record<BlockedStatus, StatusTexts>> = {
  PENDING: {
    title: "Aprobación pendiente",
    label: "Pendiente",
    message:
      "Un administrador debe aprobar este equipo desde otro equipo ya autorizado, en Terminales y Cajas. El primer equipo de un negocio lo aprueba el soporte de Zelto.",
  },
  SUSPENDED: {
    title: "Equipo suspendido",
    label: "Suspendido",
    message: "Un administrador pausó este equipo. Podrá operar cuando lo reactive.",
  },
  REVOKED: {
    title: "Equipo revocado",
    label: "Revocado",
    message:
      "Un administrador bloqueó este equipo. No puede operar ni acceder a los datos del negocio.",
  },
};

/** What became of the business's data on a device that was taken out of it. */
export const wipeOutcomeText = (outcome: {
  readonly wiped: boolean;
  /**
   * Only read when wiped is false.
   */
  readonly pendingCount: number;
}): string =>
  outcome.wiped
    ? "Los datos del negocio guardados en este equipo fueron borrados; ya estaban respaldados en la nube."
    : `Hay ${outcome.pendingCount} registros que no llegaron a la nube. Se conservan en este equipo hasta que un administrador lo reactive y se suban.`;
