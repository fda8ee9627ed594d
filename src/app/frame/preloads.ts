import type { User } from "#core/db/records/user";
import { assistantDrawer } from "../desktop/HomeFrame";
import { canOpenView } from "../views/canOpenView";
import { moduleRegistry } from "../views/moduleRegistry";
import { addStoreModal, tillDialogs } from "./GlobalModals";

/** The code of everything that this person may open, the till's dialogs first. */
export const preloadsFor = (user: User): (() => Promise<unknown>)[] => [
  ...tillDialogs.map((dialog) => () => dialog.preload()),
  ...moduleRegistry.getAll().flatMap(({ id, preload }) => {
    return preload && canOpenView(id, user) ? preload : [];
  }),
  ...(canOpenView("MANAGE_STORES", user) ? [() => addStoreModal.preload()] : []),
  ...(canOpenView("POS", user) ? [preloadScanner, preloadProductCreation] : []),
  () => assistantDrawer.preload(),
  ...(exporting.some((view) => canOpenView(view, user)) ? [preloadExcelExport] : []),
];

const exporting = ["SALES", "REPORTS", "SALES_ANALYTICS"];

const preloadScanner = async () => (await import("../scanner/barcodeEngine")).getBarcodeEngine();

const preloadProductCreation = () => import("#pos/counter/unknownCode/CreateFromCode");

const preloadExcelExport = () =>
  Promise.all([
    import("#documents/excelExport/ExportExcelForm"),
    import("#documents/workbook/workbookWriter"),
  ]);
