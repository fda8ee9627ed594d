import { execFileSync } from "node:child_process";
import { chmodSync, existsSync, mkdirSync, writeFileSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";
import { packedFile } from "../packedFiles";

/** Puts Zelto on the desktop and in the menu, and lets it start with the computer. */
export function addLinuxIcons(program: string, folder: string): void {
  const icon = join(folder, "zelto.png");
  writeFileSync(icon, packedFile("brand/zelto-logo.png") ?? "");
  const entry = `[Desktop Entry]
Type=Application
Name=Zelto
Comment=La caja de la tienda
Exec=${quoted(program)}
Icon=${icon}
Categories=Office;
`;
  const { XDG_CONFIG_HOME, XDG_DATA_HOME } = process.env;
  const menu = join(XDG_DATA_HOME || join(homedir(), ".local/share"), "applications");
  const autostart = join(XDG_CONFIG_HOME || join(homedir(), ".config"), "autostart");
  for (const place of [menu, autostart]) mkdirSync(place, { recursive: true });
  for (const place of [menu, autostart, ...desktopFolder()]) {
    const file = join(place, "zelto.desktop");
    writeFileSync(file, entry);
    chmodSync(file, 0o755);
  }
}

/** Its name depends on the language. Some computers have none. */
function desktopFolder(): readonly string[] {
  try {
    const path = execFileSync("xdg-user-dir", ["DESKTOP"], { encoding: "utf8" }).trim();
    return path !== homedir() && existsSync(path) ? [path] : [];
  } catch {
    return [];
  }
}

/** As such files want it: some signs would mean something else there. */
const quoted = (path: string): string =>
  `"${path
    .replace(/["`$\\]/g, "\\$&")
    .replaceAll("\\", "\\\\")
    .replaceAll("%", "%%")}"`;
