import type { WorkbookSpec } from "./workbookRules";

/** Makes the file and hands it over. The code that writes it comes when it is first needed. */
export async function saveWorkbookFile(workbook: WorkbookSpec, filename: string) {
  const { buildWorkbookBytes, saveXlsxBytes } = await import("./workbookWriter");
  return saveXlsxBytes(filename, await buildWorkbookBytes(workbook));
}
