import { SectionCard } from "#app/widgets/SectionCard";
import { DirectPrinterCard } from "./DirectPrinterCard";
import { isDirectPrintAvailable } from "./directPrinting";

/** How this device prints the tickets of a store. */
export const PrinterSettings = () =>
  isDirectPrintAvailable() ? (
    <DirectPrinterCard />
  ) : (
    <SectionCard title="Este equipo imprime con el diálogo de impresión">
      Para imprimir sin diálogo y abrir el cajón, usa Zelto en su aplicación de escritorio o de
      Android.
    </SectionCard>
  );
