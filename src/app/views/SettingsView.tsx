import { ProductPhotosSection } from "#catalog/productPhotos/ProductPhotosSection";
import { PrinterSettings } from "#documents/printers/PrinterSettings";
import { PageContainer } from "../widgets/PageContainer";
import { PageHeader } from "../widgets/PageHeader";
import { sendThen } from "./sendThen";
import type { ViewContext } from "./viewContext";

/** For now the printer of this device and the photos of the store's products. */
export const SettingsView = ({ context }: { context: ViewContext }) => (
  <PageContainer>
    <PageHeader
      title="Personalización del negocio"
      subtitle="Impresora de este equipo y fotos de tus productos"
      onBack={context.onBackToApps}
    />
    <PrinterSettings />
    <ProductPhotosSection
      products={context.products}
      onRefreshProducts={sendThen(context.reloadProducts)}
    />
  </PageContainer>
);
