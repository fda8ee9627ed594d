import { LazyDialog } from "#app/widgets/LazyDialog";
import { LazyPart } from "#app/widgets/lazyPart";
import type { ExportExcelFormProps } from "./ExportExcelForm";

/** The form brings the code that writes workbooks. */
const exportForm = new LazyPart<ExportExcelFormProps<unknown> & { isOpen: boolean }>(
  async () => (await import("./ExportExcelForm")).ExportExcelForm,
);

/** Makes a workbook out of a list; there while it is mounted. */
export function ExportExcelDialog<Entry>(props: ExportExcelFormProps<Entry>) {
  return <LazyDialog part={exportForm} isOpen {...props} />;
}
