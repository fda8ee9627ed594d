import { useEffect, useState } from "react";
import { saveOrShareFile } from "#app/host/saveOrShareFile";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useAction } from "#app/widgets/useAction";
import type { Sale } from "#core/db/records/sale";
import type { Tenant } from "#core/db/records/tenant";
import { normalizeMobile } from "#core/mobileRules";
import { pdfMimeType } from "../pdf/pdfWriter";
import { receiptPdfFileName, renderReceiptPdf } from "../pdf/receiptPdf";
import { issuerHeader } from "../receipt/issuerHeaderRules";
import {
  isValidReceiptToken,
  receiptChatLink,
  receiptLinkUrl,
  saleDocumentLabel,
} from "../receipt/receiptLink";
import { buildReceiptModel } from "../receipt/receiptModel";

/** What the customer gets on the phone: a message with the receipt's link, or the receipt as a PDF. */
export function useReceiptWhatsapp(sale: Sale) {
  const { store } = useSession();
  const [phone, setPhone] = useState("");
  const [token, setToken] = useState(sale.receiptToken);
  const [linkError, setLinkError] = useState<string | null>(null);
  const { id, tenantId, customerId } = sale;

  useEffect(() => {
    let isShown = true;
    serviceRegistry.sales.ensureReceiptToken(id, tenantId).then(
      (stored) => isShown && setToken(stored),
      (cause: unknown) => {
        console.error("[recibo]", cause);
        if (isShown) setLinkError("No se pudo preparar el enlace de la boleta.");
      },
    );
    return () => {
      isShown = false;
    };
  }, [id, tenantId]);

  useEffect(() => {
    if (!customerId) return;
    let isShown = true;
    serviceRegistry.customers.getCustomers(tenantId).then(
      (customers) => {
        const known = customers.find((customer) => customer.id === customerId)?.phone;
        if (isShown && known) setPhone((typed) => typed || known);
      },
      () => {}, // the number can still be typed
    );
    return () => {
      isShown = false;
    };
  }, [customerId, tenantId]);

  const sharePdf = useAction(async () => {
    try {
      await deliverPdf(sale, store);
    } catch (cause) {
      console.error("[recibo]", cause);
      throw new Error("No se pudo compartir el PDF.");
    }
  });

  const link =
    isValidReceiptToken(token) &&
    receiptChatLink({
      phone,
      customerName: sale.customerBusinessName,
      businessName: issuerHeader(store).title,
      documentLabel: saleDocumentLabel(sale.documentType, sale.series, sale.correlative),
      totalAmount: sale.totalAmount,
      url: receiptLinkUrl(token),
    });

  return {
    phone,
    setPhone: (typed: string) => setPhone(typed.replace(/[^\d+ ]/g, "")),
    isPhoneWrong: phone.trim() !== "" && !normalizeMobile(phone),
    /** Opens the conversation; nothing until there are a number and a link. */
    link: link || null,
    error: sharePdf.error ?? linkError,
    sharePdf,
  };
}

async function deliverPdf(sale: Sale, store: Tenant | null): Promise<void> {
  const model = buildReceiptModel(sale, store);
  const outcome = await saveOrShareFile({
    filename: receiptPdfFileName(model),
    content: renderReceiptPdf(model),
    mimeType: pdfMimeType,
  });
  if (outcome === "unsupported") throw new Error("This page can't start downloads.");
}
