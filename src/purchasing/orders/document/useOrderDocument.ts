import { mainStoreOf, storeGroupOf } from "#admin/stores/storeScopeRules";
import { isAndroidShell } from "#app/host/nativeHost";
import { saveOrShareFile } from "#app/host/saveOrShareFile";
import { useSession } from "#app/session";
import { useAction } from "#app/widgets/useAction";
import type { PurchaseOrder } from "#core/db/records/purchase";
import type { Supplier } from "#core/db/records/supplier";
import { pdfMimeType } from "#documents/pdf/pdfWriter";
import { loadLogoJpeg } from "./loadLogoJpeg";
import {
  buildOrderDocument,
  documentFileName,
  documentReference,
  type OrderDocument,
  type OrderDocumentSource,
} from "./orderDocument";
import { renderOrderPdf } from "./orderPdf";
import { buildSupplierMessage, mailLink, whatsappLink } from "./supplierMessage";

/** Gives the order to print once it is stored; nothing when that failed. */
export type PrepareOrder = () => Promise<PurchaseOrder | undefined>;

/** What the supplier gets: the document as a PDF, and its summary by chat or mail. */
export function useOrderDocument(
  supplier: Supplier,
  products: OrderDocumentSource["products"],
  prepare: PrepareOrder,
) {
  const { storeId, store, stores } = useSession();
  const business = mainStoreOf(storeId, storeGroupOf(storeId, stores)) ?? store;

  function documentOf(order: PurchaseOrder): OrderDocument | undefined {
    const shipTo = stores.find(({ id }) => id === order.storeId) ?? store;
    if (!business || !shipTo) return undefined;
    return buildOrderDocument({ order, business, store: shipTo, supplier, products }, Date.now());
  }

  const messageOf = (document: OrderDocument) =>
    buildSupplierMessage(document, supplier.contactName);

  const deliver = useAction(async (isShared: boolean) => {
    const order = await prepare();
    const document = order && documentOf(order);
    if (!document) return;
    try {
      const content = renderOrderPdf(document, await loadLogoJpeg(business?.logoUrl));
      const file = { filename: documentFileName(document), content, mimeType: pdfMimeType };
      const { filename } = file;
      if (isShared && (await share(new File([content], filename, { type: pdfMimeType }), document)))
        return;
      const outcome = await saveOrShareFile(file);
      if (outcome === "unsupported") throw new Error("This page can't start downloads.");
    } catch (cause) {
      console.error("[pedido]", cause);
      throw new Error("No se pudo preparar el PDF.");
    }
  });

  /** Answers whether the person was asked. A browser refuses when the press is too long ago: that took a logo or so. */
  async function share(file: File, document: OrderDocument): Promise<boolean> {
    const content = {
      files: [file],
      title: documentReference(document),
      text: messageOf(document),
    };
    if (isAndroidShell() || !navigator.canShare?.(content)) return false;
    try {
      await navigator.share(content);
      return true;
    } catch (cause) {
      return cause instanceof Error && cause.name === "AbortError"; // closed by the person
    }
  }

  return {
    isWorking: deliver.isRunning,
    error: deliver.error,
    download: () => deliver.run(false),
    share: () => deliver.run(true),
    /** Of the order as it is shown, stored or not. */
    links(order: PurchaseOrder) {
      const document = documentOf(order);
      if (!document) return undefined;
      const text = messageOf(document);
      return {
        title: document.title,
        whatsapp: whatsappLink(supplier, text),
        mail: mailLink(supplier, document, text),
      };
    },
  };
}
