import { spawn } from "node:child_process";

/** Opens a link in the system's browser, or its mail or telephone program. It is one argument and passes no shell. */
export function openExternal(address: unknown): void {
  const url = URL.canParse(String(address)) ? new URL(String(address)) : null;
  if (!url || !/^(https?|mailto|tel):$/.test(url.protocol)) {
    throw new Error("Ese enlace no se puede abrir.");
  }
  openWithSystem(url.href.replaceAll(" ", "%20").replaceAll('"', "%22"));
}

/** The system chooses the program by what it is given. */
export function openWithSystem(address: string): void {
  const [program, ...args] =
    process.platform === "win32"
      ? ["rundll32.exe", "url.dll,FileProtocolHandler", address]
      : ["xdg-open", address];
  const opening = spawn(program as string, args, { stdio: "ignore", detached: true });
  opening.on("error", () => {}); // a computer without such a program
  opening.unref();
}
