/*
 * Shows the buttons for an order's papers and messages, and the preview or dialog they open. Which
 * paper is open is the parent's state: a button calls onPaperChange, the new `paper` comes back as
 * a prop, and the blocks for it are built and shown in PreBillModal. Whether the message dialog is
 * open is kept here.
 */
import { FileCheck, MessageCircle, Printer, Tag } from "lucide-react";
import { useMemo, useState } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { PreBillModal } from "#documents/tickets/PreBillModal";
import type { ServiceOrderDetailData } from "../detail/useServiceOrderDetail";
import { ServiceMessageDialog } from "../messages/ServiceMessageDialog";
import { type ServiceMessage, serviceMessageOptions } from "../messages/serviceMessageRules";
import type { ServiceSettings } from "../orders/serviceSettingsRules";
import { serviceDeliveryBlocks } from "./deliveryPaperRules";
import { serviceLabelBlocks } from "./labelPaperRules";
import { paperBusiness } from "./paperBlockRules";
import { serviceReceiptBlocks } from "./receiptPaperRules";

export type ServicePaper = "RECEIPT" | "LABEL" | "DELIVERY";

/**
 * Being a Record over ServicePaper, this fails to compile when a paper is added there without its
 * texts.
 */
const papers: Readonly<Record<ServicePaper, { title: string; printLabel: string }>> = {
  RECEIPT: { title: "Orden de recepción", printLabel: "Imprimir orden" },
  LABEL: { title: "Etiqueta", printLabel: "Imprimir etiqueta" },
  DELIVERY: { title: "Constancia de entrega", printLabel: "Imprimir constancia" },
};

interface ServiceDocumentsBarProps {
  detail: ServiceOrderDetailData;
  settings: ServiceSettings;
  isUnclaimed: boolean;
  /** The one whose preview is open. */
  paper: ServicePaper | null;
  /**
   * Null closes the preview.
   */
  onPaperChange: (paper: ServicePaper | null) => void;
  /**
   * Only reports the paper; the preview stays open until the parent sets `paper` to null.
   */
  onPrinted: (paper: ServicePaper) => void;
  onWhatsApp: (message: ServiceMessage) => void;
}

/** What the customer gets of an order: on paper, or as a message. */
export function ServiceDocumentsBar(props: ServiceDocumentsBarProps) {
  const { detail, settings, isUnclaimed, paper, onPaperChange, onPrinted, onWhatsApp } = props;
  const { order, lines, events, unappliedCents, originNumber } = detail;
  const { store } = useSession();
  const [isWriting, setIsWriting] = useState(false);
  // With no message to offer for this order, the WhatsApp button isn't shown.
  const messages = serviceMessageOptions(order, lines, isUnclaimed);

  // `facts` is put together inside the memo: made outside, it would be a new object in each render
  // and the blocks would be built every time. Whatever goes into it has to be in the dependency
  // list, or the preview shows old data.
  const blocks = useMemo(() => {
    const business = paperBusiness(store);
    const facts = { business, order, lines, events, settings, unappliedCents, originNumber };
    if (paper === "RECEIPT") return serviceReceiptBlocks(facts);
    if (paper === "LABEL") return serviceLabelBlocks(order);
    // Only DELIVERY or null gets this far. Null stays null, and no modal is rendered for it. A new
    // kind of paper needs its own branch above, or it would print as a delivery.
    return paper && serviceDeliveryBlocks(facts);
  }, [paper, store, order, lines, events, settings, unappliedCents, originNumber]);

  return (
    <>
      {order.status === "ENTREGADO" && (
        <ActionButton
          label="Constancia"
          icon={FileCheck}
          variant="secondary"
          onClick={() => onPaperChange("DELIVERY")}
        />
      )}
      <ActionButton
        label="Imprimir orden"
        icon={Printer}
        variant="secondary"
        onClick={() => onPaperChange("RECEIPT")}
      />
      <ActionButton
        label="Etiqueta"
        icon={Tag}
        variant="secondary"
        onClick={() => onPaperChange("LABEL")}
      />
      {messages.length > 0 && (
        <ActionButton
          label="WhatsApp"
          icon={MessageCircle}
          variant="secondary"
          onClick={() => setIsWriting(true)}
        />
      )}
      {isWriting && (
        <ServiceMessageDialog
          detail={detail}
          messages={messages}
          onSent={(message) => {
            // Closes the dialog before the parent hears of the message, so it is gone whatever
            // onWhatsApp does.
            setIsWriting(false);
            onWhatsApp(message);
          }}
          onClose={() => setIsWriting(false)}
        />
      )}
      {paper && (
        <PreBillModal
          blocks={blocks}
          title={papers[paper].title}
          closeLabel={`Cerrar ${papers[paper].title.toLowerCase()}`}
          printLabel={papers[paper].printLabel}
          onPrint={() => onPrinted(paper)}
          onClose={() => onPaperChange(null)}
        />
      )}
    </>
  );
}
