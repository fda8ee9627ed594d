// Pins the application on an Android device. The wish is kept on the device, so that a restart
// doesn't free it.

import { callZeltoPlugin, hasZeltoPlugin } from "./zeltoPlugins";

export interface KioskStatus {
  readonly active: boolean;
  /** Only the device's owner app locks it fully; otherwise Back and Recents can break out. */
  readonly deviceOwner: boolean;
}

const storageKey = "zelto.kiosk.enabled"; // already saved on devices
const businessKey = "zelto.kiosk.business";

export function isKioskAvailable(): boolean {
  return hasZeltoPlugin("ZeltoKiosk");
}

/** Is kiosk mode wanted on this device? */
export function readKioskFlag(): boolean {
  try {
    return localStorage.getItem(storageKey) === "1";
  } catch {
    return false;
  }
}

export async function getKioskStatus(): Promise<KioskStatus> {
  return isKioskAvailable() ? askPlugin("status") : parseStatus(null);
}

export async function startKioskMode(): Promise<KioskStatus> {
  if (!isKioskAvailable()) throw new Error("Modo kiosco no disponible en este equipo");
  const status = await askPlugin("start");
  write(storageKey, "1");
  return status;
}

/** The wish goes first: a device that fails to unlock must not lock itself again at the next start. */
export async function stopKioskMode(): Promise<KioskStatus> {
  write(storageKey, null);
  write(businessKey, null);
  return isKioskAvailable() ? askPlugin("stop") : parseStatus(null);
}

/** Locks the device again after a restart when kiosk mode was on. */
export async function restoreKioskMode(): Promise<void> {
  if (!readKioskFlag() || !isKioskAvailable()) return;
  try {
    await startKioskMode();
  } catch (error) {
    console.error("[kioskMode] no se pudo volver al modo kiosco", error);
  }
}

/** A store of the business that pinned this device. Null where nobody noted it: then any administrator may free it. */
export function readKioskBusiness(): string | null {
  try {
    return localStorage.getItem(businessKey);
  } catch {
    return null;
  }
}

export const noteKioskBusiness = (storeId: string | null): void => write(businessKey, storeId);

function write(key: string, value: string | null): void {
  try {
    if (value) localStorage.setItem(key, value);
    else localStorage.removeItem(key);
  } catch {
    // Storage is blocked: kiosk mode works until the next start.
  }
}

async function askPlugin(operation: "status" | "start" | "stop"): Promise<KioskStatus> {
  return parseStatus(await callZeltoPlugin("ZeltoKiosk", operation));
}

function parseStatus(answer: unknown): KioskStatus {
  const { active, deviceOwner } = (answer ?? {}) as Record<string, unknown>;
  return { active: active === true, deviceOwner: deviceOwner === true };
}
