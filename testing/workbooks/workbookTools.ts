import { spawnSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { installDebianPackages } from "../debianPackages";

// Other people's programs read our workbooks: they know nothing of how we write them.

type Cell = string | number | boolean | null;

export interface ReadSheet {
  readonly name: string;
  readonly isHidden: boolean;
  /** With formulas as text, moments as 2025-03-01T10:30:00. */
  readonly rows: readonly (readonly Cell[])[];
  /** With what the formulas were stored to give. */
  readonly results: readonly (readonly Cell[])[];
  /** By cell: "B5". */
  readonly formats: Readonly<Record<string, string>>;
  readonly firstScrollingCell: string | null;
  readonly tables: readonly { range: string; filters: string; columns: readonly string[] }[];
  readonly lists: readonly (readonly [cells: string, source: string])[];
  readonly charts: readonly {
    kind: string;
    title: string;
    legend: string | null;
    /** Where the name, the categories and the values stand. */
    series: readonly (readonly [string, string, string])[];
  }[];
}

/** Takes a while on a machine that hasn't got them yet: call it before the tests, with time to spare. */
export function ensureWorkbookTools(): void {
  if (findPython() && !spawnSync("unzip", ["-v"]).error) return;
  if (installDebianPackages("unzip", "python3-openpyxl") && findPython()) return;
  throw new Error("Install unzip and openpyxl for Python: the tests read workbooks with them.");
}

let python: string | undefined;

/** The one that has openpyxl. Debian's own may not be the first on the path. */
function findPython(): string | undefined {
  python ??= ["python3", "/usr/bin/python3"].find(
    (program) => spawnSync(program, ["-c", "import openpyxl"]).status === 0,
  );
  return python;
}

const reader = fileURLToPath(new URL("./readWorkbook.py", import.meta.url));

/** Fails when either program finds anything wrong with the file. */
export const readWorkbook = (file: Uint8Array): { title: string; sheets: ReadSheet[] } =>
  withPath((path) => {
    writeFileSync(path, file);
    run("unzip", ["-t", path]);
    return JSON.parse(run(findPython() ?? "python3", [reader, path]));
  });

const writer = fileURLToPath(new URL("./writeWorkbook.py", import.meta.url));

/** A workbook as another program writes it, with these rows on its first sheet. */
export const writeWorkbook = (rows: readonly (readonly Cell[])[]): Uint8Array<ArrayBuffer> =>
  withPath((path) => {
    run(findPython() ?? "python3", [writer, path], JSON.stringify(rows));
    return new Uint8Array(readFileSync(path));
  });

function withPath<Result>(work: (path: string) => Result): Result {
  const folder = mkdtempSync(join(tmpdir(), "zelto-workbook-"));
  try {
    return work(join(folder, "file.xlsx"));
  } finally {
    rmSync(folder, { recursive: true });
  }
}

function run(program: string, options: readonly string[], input = ""): string {
  const settings = { maxBuffer: 100_000_000, input };
  const { status, stdout, stderr } = spawnSync(program, options, settings);
  if (status !== 0) throw new Error(`${program}: ${stdout}${stderr}`);
  return stdout.toString();
}
