import { PrinterSettingsScreen } from "#documents/printers/PrinterSettingsScreen";
import type { ViewContext } from "./viewContext";

/** For now the settings are those of this device's printer. */
export const SettingsView = ({ context }: { context: ViewContext }) => (
  <PrinterSettingsScreen onBack={context.onBackToApps} />
);
