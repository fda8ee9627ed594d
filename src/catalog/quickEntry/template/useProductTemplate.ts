import { chainRootId } from "#admin/stores/storeScopeRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { showToast } from "#app/widgets/toasts";
import type { TenantId } from "#core/db/records/ids";
import { saveWorkbookFile } from "#documents/workbook/saveWorkbookFile";
import {
  buildProductTemplate,
  type TemplateLists,
  templateFileName,
  templateListsOf,
} from "./productTemplateRules";

/** Hands over a workbook for new products, whose cells offer what the business has already. */
export function useProductTemplate(): () => Promise<void> {
  const { storeId, stores } = useSession();
  return async () => {
    const lists = await loadTemplateLists(storeId, chainRootId(storeId, stores));
    await saveWorkbookFile(buildProductTemplate(lists), templateFileName).catch((cause) => {
      console.error("[productos] No se pudo generar la plantilla", cause);
      showToast("No se pudo generar el Excel. Intenta de nuevo.", "ERROR");
    });
  };
}

/** What can't be read is left out: the template is of use without it. */
async function loadTemplateLists(storeId: TenantId, businessId: TenantId): Promise<TemplateLists> {
  const { inventory, suppliers } = serviceRegistry;
  const [products, directory] = await Promise.all([
    inventory.getProducts(storeId).catch(() => []),
    suppliers.list(businessId).catch(() => []),
  ]);
  return templateListsOf(products, directory);
}
