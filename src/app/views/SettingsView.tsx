import { PrinterSettingsScreen } from "#documents/printers/PrinterSettingsScreen";
import type { ViewContext } from "./viewContext";

/** For now the settings are those of this device's printer. */
export function SettingsView({ context }: { context: ViewContext }) {
  const { currentTenant, onBackToApps } = context;
  return currentTenant && <PrinterSettingsScreen tenant={currentTenant} onBack={onBackToApps} />;
}
