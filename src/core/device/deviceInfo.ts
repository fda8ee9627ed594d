import { devicePlatform } from "#app/host/nativeHost";
import type { DeviceId } from "#core/db/records/ids";

/** What an administrator sees of a device that asks for access. */
export interface DeviceInfo {
  readonly osInfo: string;
  readonly browserInfo: string;
  readonly hardwareSummary: string;
  readonly platform: ReturnType<typeof devicePlatform>;
}

/** The code by which people tell devices apart: TERM-3F2A-9C1E-7B4D. */
export function deviceFingerprint(deviceId: DeviceId): string {
  const digits = deviceId.replaceAll("-", "").toUpperCase();
  return `TERM-${digits.slice(0, 4)}-${digits.slice(4, 8)}-${digits.slice(8, 12)}`;
}

let graphics: string | undefined; // asked once: each question opens a graphics context, and a page has few

export function collectDeviceInfo(): DeviceInfo {
  const isPage = typeof window !== "undefined";
  if (isPage) graphics ??= graphicsName().slice(0, 40);
  const userAgent = isPage ? navigator.userAgent : "";
  return {
    osInfo: firstMatch(userAgent, systems) ?? "Sistema desconocido",
    browserInfo: firstMatch(userAgent, browsers) ?? "Navegador web",
    hardwareSummary: isPage ? `${graphics}${coresSuffix()}` : "",
    platform: devicePlatform(),
  };
}

// The order matters: an Android device also names Linux, Edge also names Chrome, and all name Safari.
const systems = [
  ["Android", "Android"],
  ["iPhone", "iOS"],
  ["iPad", "iOS"],
  ["Win", "Windows"],
  ["Mac", "macOS"],
  ["Linux", "Linux"],
] as const;

const browsers = [
  ["Edg/", "Microsoft Edge"],
  ["Chrome/", "Google Chrome"],
  ["Firefox/", "Mozilla Firefox"],
  ["Safari/", "Apple Safari"],
] as const;

const firstMatch = (userAgent: string, names: readonly (readonly [string, string])[]) =>
  names.find(([sign]) => userAgent.includes(sign))?.[1];

function coresSuffix(): string {
  const cores = navigator.hardwareConcurrency;
  return cores ? ` · ${cores} nucleos` : "";
}

function graphicsName(): string {
  try {
    const context = document.createElement("canvas").getContext("webgl");
    const details = context?.getExtension("WEBGL_debug_renderer_info");
    const name: unknown = context?.getParameter(
      details?.UNMASKED_RENDERER_WEBGL ?? context.RENDERER,
    );
    const shortName = String(name ?? "")
      .replace("ANGLE (", "")
      .replace("Direct3D11 vs_5_0 ps_5_0)", "")
      .replace("Direct3D11", "")
      .trim();
    return shortName || "Grafica generica";
  } catch {
    return "Grafica generica";
  }
}
