/*
 * Draws the export button and, while open, the dialog that makes the workbook.
 */
import { Sheet } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { ExportExcelDialog } from "./ExportExcelDialog";
import type { ExportExcelFormProps } from "./ExportExcelForm";

/**
 * Without onClose, as the button supplies its own to close the dialog.
 */
interface ExportExcelButtonProps<Entry> extends Omit<ExportExcelFormProps<Entry>, "onClose"> {
  label?: string | undefined;
}

/** For the header of a list: asks for the period and makes a workbook of it. */
export function ExportExcelButton<Entry>(props: ExportExcelButtonProps<Entry>) {
  const { label = "Exportar a Excel", ...dialog } = props;
  const [isOpen, setIsOpen] = useState(false);
  // The dialog is mounted only while open, so its form starts from the default choices each time.
  return (
    <>
      <ActionButton
        label={label}
        icon={Sheet}
        variant="secondary"
        animated
        onClick={() => setIsOpen(true)}
      />
      {isOpen && <ExportExcelDialog {...dialog} onClose={() => setIsOpen(false)} />}
    </>
  );
}
