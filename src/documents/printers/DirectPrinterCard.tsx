/*
 * Draws the settings card for direct printing and keeps no state of its own. The hook supplies the
 * settings, the printers found, a message and the actions; each field shows a value from the
 * settings and hands its change back as a partial update. Until settings exist, the fields show
 * defaults and are disabled along with the test buttons. The option lists stand below the
 * component, which works because they are filled in before it first renders.
 */
import { RefreshCw } from "lucide-react";
import type { PrinterInfo } from "#app/host/printers";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { CheckboxField } from "#app/widgets/CheckboxField";
import { FieldGrid } from "#app/widgets/Field";
import { IconButton } from "#app/widgets/IconButton";
import { Notice } from "#app/widgets/Notice";
import { SectionCard } from "#app/widgets/SectionCard";
import { type Option, SelectField } from "#app/widgets/SelectField";
import styles from "./DirectPrinterCard.module.css";
import type { DirectPrinterConfig } from "./directPrinterConfig";
import { type CodepageId, type PaperWidth, printerProfiles } from "./printerProfileRules";
import { useDirectPrinterSettings } from "./useDirectPrinterSettings";

/** Chooses the printer to which this device sends a store's tickets, and tries it out. */
export function DirectPrinterCard({ defaultPaper }: { defaultPaper: PaperWidth }) {
  const { storeId } = useSession();
  const printer = useDirectPrinterSettings(storeId, defaultPaper);
  const { settings, loading, message, update } = printer;
  // The printer list and the search button don't depend on this, so a printer can still be chosen
  // when there are no settings yet.
  const disabled = !settings;
  return (
    <SectionCard
      title="Impresora directa de este equipo"
      actions={
        <IconButton
          icon={RefreshCw}
          label="Buscar impresoras"
          className={loading ? styles.searching : undefined}
          disabled={loading}
          onClick={printer.refresh}
        />
      }
    >
      <div className={styles.fields}>
        <SelectField
          label="Impresora"
          options={printerOptions(printer.printers, settings)}
          value={settings?.printerId ?? ""}
          onChange={printer.choosePrinter}
        />
        <FieldGrid>
          <SelectField
            label="Marca"
            options={brandOptions}
            value={settings?.brand ?? "generic"}
            onChange={(brand) => update({ brand })}
            disabled={disabled}
          />
          <SelectField
            label="Ancho de papel"
            options={paperOptions}
            value={`${settings?.paper ?? defaultPaper}`}
            onChange={(paper) => update({ paper: paper === "58" ? 58 : 80 })}
            disabled={disabled}
          />
          <SelectField
            label="Tabla de caracteres"
            options={printerCodepageOptions}
            value={settings?.codepage ?? "cp850"}
            onChange={(codepage) => update({ codepage })}
            disabled={disabled}
          />
        </FieldGrid>
        <CheckboxField
          label="Abrir el cajón al cobrar en efectivo"
          checked={settings?.openDrawer ?? false}
          onChange={(openDrawer) => update({ openDrawer })}
          disabled={disabled}
        />
        <div className={styles.buttons}>
          <ActionButton
            label="Imprimir prueba"
            variant="secondary"
            disabled={disabled}
            onClick={printer.runTest}
          />
          <ActionButton
            label="Abrir cajón"
            variant="secondary"
            disabled={disabled}
            onClick={printer.runDrawer}
          />
        </div>
        {message && (
          <Notice variant={message.kind === "ok" ? "success" : "danger"}>{message.text}</Notice>
        )}
      </div>
    </SectionCard>
  );
}

/**
 * Taken from the profiles, so a brand added there can be chosen here, and stored settings with
 * that brand are accepted too.
 */
const brandOptions = printerProfiles.map(({ brand, label }) => ({ value: brand, label }));

/**
 * Select values are text while the settings hold numbers. The field's onChange turns "58" back
 * into 58 and anything else into 80.
 */
const paperOptions: readonly Option<`${PaperWidth}`>[] = [
  { value: "80", label: "80 mm" },
  { value: "58", label: "58 mm" },
];

/**
 * An id offered here must also be in the list that parseDirectPrinterConfig checks, or the choice
 * is read back as cp850. On cp437 an "Á" is printed as "A", although É and Ñ keep their marks; the
 * euro sign prints only on cp858 and is "?" on the other two.
 */
const printerCodepageOptions: readonly Option<CodepageId>[] = [
  { value: "cp850", label: "PC850 (recomendada, tildes y ñ)" },
  { value: "cp858", label: "PC858 (PC850 con euro)" },
  { value: "cp437", label: "PC437 (sin mayúsculas con tilde)" },
];

/**
 * Typed over all kinds of connection, so a new kind doesn't compile until it has a label.
 */
const printerConnectionLabels: Record<PrinterInfo["connection"], string> = {
  usb: "USB",
  serial: "COM",
  bluetooth: "Bluetooth",
  system: "Sistema",
};

/** A printer that was chosen stays in the list while it is unplugged. */
function printerOptions(
  printers: readonly PrinterInfo[],
  settings: DirectPrinterConfig | null,
): Option<string>[] {
  // Also false when there are no settings, which is why the list below checks for settings as
  // well.
  const isConnected = printers.some(({ id }) => id === settings?.printerId);
  // The empty value comes first and matches what the field shows without settings. A stored "Caja
  // 1" that isn't found is listed as "Caja 1 (no conectada)"; without that entry the field's value
  // would have no option. Once the printer is found, the entry gives way to the name and
  // connection it reports, so it isn't listed twice.
  return [
    { value: "", label: "Sin impresora directa (usar el diálogo de impresión)" },
    ...(settings && !isConnected
      ? [{ value: settings.printerId, label: `${settings.printerName} (no conectada)` }]
      : []),
    ...printers.map(({ id, name, connection }) => ({
      value: id,
      label: `${name} (${printerConnectionLabels[connection]})`,
    })),
  ];
}
