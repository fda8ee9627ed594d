/*
 * Puts the printer settings on a page with a way back, and explains the print dialog instead where
 * the host can't send bytes straight to a printer.
 */
import { Printer } from "lucide-react";
import { EmptyState } from "#app/widgets/EmptyState";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { DirectPrinterCard } from "./DirectPrinterCard";
import { isDirectPrintAvailable } from "./directPrinting";

/** How this device prints the tickets of a store. */
export function PrinterSettingsScreen({ onBack }: { onBack: () => void }) {
  // The first check picks a transport that directPrinting then keeps, so later renders ask the
  // same one.
  return (
    <PageContainer>
      <PageHeader
        title="Impresora"
        subtitle="Solo para este equipo y esta tienda"
        onBack={onBack}
      />
      {isDirectPrintAvailable() ? (
        <DirectPrinterCard />
      ) : (
        <EmptyState
          icon={Printer}
          title="Este equipo imprime con el diálogo de impresión"
          description="Para imprimir sin diálogo y abrir el cajón, usa Zelto en su aplicación de escritorio o de Android."
        />
      )}
    </PageContainer>
  );
}
