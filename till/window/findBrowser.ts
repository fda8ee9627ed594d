import { existsSync } from "node:fs";
import { delimiter, join } from "node:path";

/** The browsers that can show the till, the preferred one first, with the names and places of their programs. */
const browsers: Readonly<Record<string, { linux: string[]; windows: string }>> = {
  edge: {
    linux: ["microsoft-edge-stable", "microsoft-edge"],
    windows: "Microsoft\\Edge\\Application\\msedge.exe",
  },
  chrome: {
    linux: ["google-chrome-stable", "google-chrome"],
    windows: "Google\\Chrome\\Application\\chrome.exe",
  },
  chromium: {
    linux: ["chromium", "chromium-browser"],
    windows: "Chromium\\Application\\chrome.exe",
  },
};

export interface Browser {
  readonly name: string;
  readonly program: string;
}

/**
 * Finds the browser with which this till began. Another one can't read the profile with its records, and the shop would
 * look empty.
 */
export function findBrowser(known: string | undefined): Browser {
  for (const name of known ? [known] : Object.keys(browsers)) {
    const program = programsOf(name).find((path) => existsSync(path));
    if (program) return { name, program };
  }
  throw new Error(
    known
      ? `Esta caja guarda sus ventas en el navegador ${known}, que ya no está en esta computadora. Instálalo de nuevo y abre Zelto: las ventas siguen ahí.`
      : "Zelto necesita Microsoft Edge, Google Chrome o Chromium (el de la tienda Snap no sirve). Instala uno y vuelve a abrirlo.",
  );
}

function programsOf(name: string): readonly string[] {
  const places = browsers[name];
  if (!places) return [name]; // a test names the program itself
  const { env } = process;
  if (process.platform === "win32") {
    return [env.ProgramFiles, env["ProgramFiles(x86)"], env.LOCALAPPDATA].flatMap((folder) =>
      folder ? join(folder, places.windows) : [],
    );
  }
  // A browser from the snap store sees no hidden folders, so neither its profile nor the page that opens the till.
  const folders = (env.PATH ?? "").split(delimiter).filter((folder) => !folder.includes("/snap/"));
  return folders.flatMap((folder) => places.linux.map((program) => join(folder, program)));
}
