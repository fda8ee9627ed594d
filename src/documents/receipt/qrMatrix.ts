import { encode } from "uqr";

/** A QR code as rows of dark (true) and light modules. */
export type QrMatrix = readonly (readonly boolean[])[];

export interface QrRun {
  readonly row: number;
  readonly column: number;
  readonly length: number;
}

/** A code that still reads with 15 % of it damaged. It has no margin. */
export const qrMatrix = (text: string): QrMatrix => encode(text, { ecc: "M", border: 0 }).data;

/** The dark modules that lie side by side: each run is drawn as one piece, without gaps. */
export function qrDarkRuns(matrix: QrMatrix): QrRun[] {
  return matrix.flatMap((modules, row) => {
    const pattern = modules.map((isDark) => (isDark ? "#" : " ")).join("");
    return Array.from(pattern.matchAll(/#+/g), (run) => ({
      row,
      column: run.index,
      length: run[0].length,
    }));
  });
}

/** The code as the path of a drawing in which a module is one unit wide. */
export const qrPath = (matrix: QrMatrix): string =>
  qrDarkRuns(matrix)
    .map(({ row, column, length }) => `M${column} ${row}h${length}v1h-${length}z`)
    .join("");
