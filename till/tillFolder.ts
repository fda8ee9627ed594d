import { randomBytes, randomUUID } from "node:crypto";
import { existsSync, mkdirSync, readFileSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";
import { writeWhole } from "./files";

// What the program keeps on this computer, in a folder that only its user can read.

export function openTillFolder(): string {
  const folder = process.env.TILL_FOLDER ?? usualFolder();
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  return folder;
}

function usualFolder(): string {
  const { LOCALAPPDATA, XDG_DATA_HOME } = process.env;
  return process.platform === "win32"
    ? join(LOCALAPPDATA ?? join(homedir(), "AppData", "Local"), "Zelto")
    : join(XDG_DATA_HOME || join(homedir(), ".local", "share"), "zelto");
}

export interface TillIdentity {
  readonly deviceId: string;
  readonly secret: string;
}

/**
 * By which the server knows this till: made at the first start. A damaged one stops the till. As a new device it
 * would have to ask for access again, and would number its sales anew.
 */
export function readIdentity(folder: string): TillIdentity {
  const path = join(folder, "identidad.json");
  if (!existsSync(path)) return makeIdentity(folder);
  const identity = parseIdentity(readFileSync(path, "utf8"));
  if (identity) return identity;
  throw new Error(
    `El archivo ${path} está dañado, y por él conoce el servidor a esta caja. Ponlo de nuevo desde una copia de seguridad. Si no hay ninguna, bórralo y abre Zelto: la caja pedirá acceso como un equipo nuevo.`,
  );
}

/** Makes this till another device, which has to ask for access. */
export function makeIdentity(folder: string): TillIdentity {
  const identity = { deviceId: randomUUID(), secret: randomToken() };
  writeWhole(join(folder, "identidad.json"), JSON.stringify(identity));
  return identity;
}

export const randomToken = (): string => randomBytes(32).toString("base64url");

function parseIdentity(text: string): TillIdentity | null {
  try {
    const { deviceId, secret } = JSON.parse(text);
    const isValid = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/.test(deviceId);
    return isValid && /^[\w-]{43,}$/.test(secret) ? { deviceId, secret } : null;
  } catch {
    return null;
  }
}

/** Whoever has the key may give this computer commands: only the till's own window. Each start makes a new one. */
export function makeKey(folder: string): string {
  const key = randomToken();
  writeWhole(keyPath(folder), key);
  return key;
}

/** The key of the till that is open; undefined before the first one. */
export const readKey = (folder: string): string | undefined =>
  existsSync(keyPath(folder)) ? readFileSync(keyPath(folder), "utf8") : undefined;

const keyPath = (folder: string): string => join(folder, "llave");
