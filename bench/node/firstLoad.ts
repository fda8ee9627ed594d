import { SourceMap } from "node:module";
import { gzipSync } from "node:zlib";
import { build, type Rolldown } from "vite";

/**
 * Prints how much a browser fetches before the sign-in form is there, and how much more before the home is: scripts and
 * styles, compressed. The heaviest pieces are named, each with its own size.
 */
export async function printFirstLoad(): Promise<void> {
  const options = { write: false, sourcemap: "hidden" } as const;
  const built = await build({ logLevel: "error", build: options });
  const { output } = built as Rolldown.RolldownOutput;
  function startingWith(module: string): File[] {
    const start = output.find(
      (file) => file.type === "chunk" && file.facadeModuleId?.endsWith(module),
    );
    if (!start) throw new Error(`No script begins with ${module}.`);
    return filesOf(start, output);
  }

  const form = startingWith("/index.html");
  const home = startingWith("/src/app/Business.tsx").filter((file) => !form.includes(file));
  console.log(`First load, up to the sign-in form: ${describe(form)}`);
  console.log(`What the home needs besides: ${describe(home)}`);
}

type File = Rolldown.OutputChunk | Rolldown.OutputAsset;

/** A script with everything that it can't start without. */
function filesOf(start: File, all: readonly File[]): File[] {
  const files = new Set([start]);
  for (const file of files) {
    if (file.type !== "chunk") continue;
    const needed = [...file.imports, ...(file.viteMetadata?.importedCss ?? [])];
    for (const other of all) if (needed.includes(other.fileName)) files.add(other);
  }
  return [...files];
}

function describe(files: readonly File[]): string {
  const sizes = files.map((file) => sizeOf(file.type === "chunk" ? file.code : file.source));
  const heaviest = [...piecesOf(files)]
    .map(([name, text]) => ({ name, size: sizeOf(text) }))
    .sort((a, b) => b.size - a.size)
    .slice(0, 5);
  const names = heaviest.map(({ name, size }) => `${name} ${kilobytes(size)}`);
  const total = sizes.reduce((sum, size) => sum + size, 0);
  return `${kilobytes(total)} kB compressed, most of it ${names.join(", ")}`;
}

/** What each package, each folder of ours and the styles contribute. */
function piecesOf(files: readonly File[]): Map<string, string> {
  const pieces = new Map<string, string>();
  const add = (name: string, text: string) => pieces.set(name, (pieces.get(name) ?? "") + text);
  for (const file of files) {
    if (file.type === "asset") {
      add("styles", String(file.source));
      continue;
    }
    if (!file.map) continue; // the build's own helpers
    const map = new SourceMap(JSON.parse(String(file.map)));
    for (const [row, line] of file.code.split("\n").entries()) {
      for (let column = 0; column < line.length; column++) {
        const entry = map.findEntry(row, column);
        const source = "originalSource" in entry && entry.originalSource; // what the build adds has none
        if (source) add(pieceNameOf(source), line.charAt(column));
      }
    }
  }
  return pieces;
}

/** "react-dom", "@scope/package" or "src/core/db". */
function pieceNameOf(source: string): string {
  const [, name] = /.*node_modules\/((?:@[^/]+\/)?[^/]+)/.exec(source) ?? [];
  return (
    name ??
    source
      .replace(/^(\.\.\/)+/, "")
      .split("/")
      .slice(0, 3)
      .join("/")
  );
}

const sizeOf = (content: string | Uint8Array): number => gzipSync(content).length;
const kilobytes = (bytes: number): string => String(Math.round(bytes / 1000));
