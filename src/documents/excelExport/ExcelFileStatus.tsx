/*
 * Turns the state of the Excel file into a single message. The checks run in order of priority:
 * progress hides an earlier error or file, and an error hides the file.
 */
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { ProgressBar } from "#app/widgets/ProgressBar";
import styles from "./ExcelFileStatus.module.css";
import type { ExcelFileState } from "./useExcelFile";

/** How far the file is, and what became of it. */
export function ExcelFileStatus({ excel }: { excel: ExcelFileState }) {
  const { isMaking, percent, error, file, saveAgain } = excel;
  if (isMaking) {
    return (
      <div role="status" className={styles.progress}>
        <ProgressBar label="Excel" percent={percent} />
        Armando el Excel… {percent}%
      </div>
    );
  }
  if (error) return <Notice variant="danger">{error}</Notice>;
  if (!file) return null;
  // The button is there in both cases, so a file that wasn't saved can be tried again through
  // saveAgain.
  const { name, isSaved } = file;
  return (
    <Notice
      variant={isSaved ? "success" : "warning"}
      action={
        <ActionButton
          label="Descargar de nuevo"
          variant="secondary"
          size="sm"
          onClick={saveAgain}
        />
      }
    >
      {isSaved ? `Listo: ${name}.` : `${name} no se guardó.`}
    </Notice>
  );
}
