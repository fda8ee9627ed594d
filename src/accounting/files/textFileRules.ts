export interface TextFile {
  readonly filename: string;
  readonly content: string;
}

/** Spreadsheets read the accents right because of the mark at the beginning. */
export const csvContent = (lines: readonly string[]): string => `\uFEFF${lines.join("\r\n")}`;

export const csvLine = (...fields: readonly (string | number)[]): string => fields.join(";");

/** A text that stays in its field, and text: what begins like a formula would be run when the file is opened. */
export function csvText(text: string): string {
  const clean = text.replace(/\r\n|[\r\n\u0085\u2028\u2029;]/g, " ").replaceAll('"', "");
  return /^\s*[=+\-@]/.test(clean) && clean !== "-" ? `'${clean}` : clean;
}

export const csvName = (name: string): string => `"${csvText(name)}"`;

/** In names of files. */
export const underscored = (text: string): string => text.replace(/\s+/g, "_");
