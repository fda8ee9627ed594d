import { useEffect, useRef, useState } from "react";
import { useAction } from "#app/widgets/useAction";
import type { WorkbookSpec } from "../workbook/workbookRules";
import { buildWorkbookBytes, saveXlsxBytes } from "../workbook/workbookWriter";

interface ExcelFile {
  readonly name: string;
  readonly bytes: Uint8Array<ArrayBuffer>;
  /** False after a closed share sheet: the file is there, but nobody has it yet. */
  readonly isSaved: boolean;
}

interface NamedWorkbook {
  readonly name: string;
  readonly workbook: WorkbookSpec;
}

/** Makes a workbook into a file, hands it over and keeps it, so that it can be had again. */
export function useExcelFile(
  build: (onProgress: (part: number) => void) => Promise<NamedWorkbook>,
) {
  const [percent, setPercent] = useState(0);
  const [file, setFile] = useState<ExcelFile | null>(null);
  const isShown = useRef(false);

  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  const making = useAction(async () => {
    setPercent(0);
    setFile(null);
    try {
      const { name, workbook } = await build((part) => setPercent(Math.round(part * 100)));
      const bytes = await buildWorkbookBytes(workbook);
      if (isShown.current) await save(name, bytes);
    } catch (cause) {
      console.error("No se pudo generar el Excel:", cause);
      throw new Error("No se pudo generar el Excel. Intenta de nuevo.");
    }
  });

  async function save(name: string, bytes: ExcelFile["bytes"]) {
    const outcome = await saveXlsxBytes(name, bytes);
    setFile({ name, bytes, isSaved: outcome !== "cancelled" });
  }

  return {
    make: making.run,
    isMaking: making.isRunning,
    percent,
    error: making.error,
    file,
    async saveAgain() {
      if (!file) return;
      try {
        await save(file.name, file.bytes);
      } catch (cause) {
        console.error("No se pudo guardar el Excel:", cause);
        setFile({ ...file, isSaved: false });
      }
    },
    /** For when something else is asked for. */
    forget() {
      setFile(null);
      making.clearError();
    },
  };
}

export type ExcelFileState = ReturnType<typeof useExcelFile>;
