import { KioskModeSection } from "#access/kiosk/KioskModeSection";
import { ProductPhotosSection } from "#catalog/productPhotos/ProductPhotosSection";
import { PrinterSettings } from "#documents/printers/PrinterSettings";
import { CompanyBillingSection } from "#einvoice/company/CompanyBillingSection";
import { useSession } from "../session";
import { PageContainer } from "../widgets/PageContainer";
import { PageHeader } from "../widgets/PageHeader";
import { sendThen } from "./sendThen";
import type { ViewContext } from "./viewContext";

/** For now the printer of this device, who issues the store's documents, and the photos of its products. */
export const SettingsView = ({ context }: { context: ViewContext }) => (
  <PageContainer>
    <PageHeader
      title="Personalización del negocio"
      subtitle="Impresora de este equipo, facturación electrónica y fotos de tus productos"
      onBack={context.onBackToApps}
    />
    <PrinterSettings />
    <KioskModeSection />
    <CompanyBilling />
    <ProductPhotosSection
      products={context.products}
      onRefreshProducts={sendThen(context.reloadProducts)}
    />
  </PageContainer>
);

/** Only administrators answer for the documents of a business. */
function CompanyBilling() {
  const { user, isReadOnly } = useSession();
  return user.role === "ADMIN" && <CompanyBillingSection disabled={isReadOnly} />;
}
