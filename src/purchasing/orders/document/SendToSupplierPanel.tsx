/*
 * Offers the PDF of a purchase order for download or sharing, and links that open a chat or a mail
 * with a short summary. The two routes use different orders: the links come from the order on the
 * screen, while the PDF buttons first run onPrepare and print the order it gives back. Both PDF
 * buttons share one running state and one error from useOrderDocument, so each is disabled while
 * the other works.
 */
import { Download, Mail, MessageCircle, Share2 } from "lucide-react";
import type { MouseEvent } from "react";
import { openExternalLink } from "#app/host/nativeHost";
import { ActionButton } from "#app/widgets/ActionButton";
import type { IconComponent } from "#app/widgets/icon";
import { Notice } from "#app/widgets/Notice";
import { SectionCard } from "#app/widgets/SectionCard";
import type { PurchaseOrder } from "#core/db/records/purchase";
import type { Supplier } from "#core/db/records/supplier";
import type { OrderDocumentSource } from "./orderDocument";
import styles from "./SendToSupplierPanel.module.css";
import { type PrepareOrder, useOrderDocument } from "./useOrderDocument";

interface SendToSupplierPanelProps {
  /** As it is on the screen. */
  order: PurchaseOrder;
  supplier: Supplier;
  products: OrderDocumentSource["products"];
  onPrepare: PrepareOrder;
}

/** How the order reaches its supplier. */
export function SendToSupplierPanel(props: SendToSupplierPanelProps) {
  const { order, supplier, products, onPrepare } = props;
  const document = useOrderDocument(supplier, products, onPrepare);
  // Worked out anew on each render, so the summary follows edits that aren't stored yet.
  const links = document.links(order);
  // There are no links when the session gives no store to stand as the business or as the delivery
  // place; the panel then stays away altogether.
  if (!links) return null;
  return (
    <SectionCard title={`Documento: ${links.title}`}>
      <div className={styles.panel}>
        <div className={styles.buttons}>
          <ActionButton
            label="Descargar PDF"
            icon={Download}
            variant="secondary"
            disabled={document.isWorking}
            onClick={document.download}
          />
          <ActionButton
            label="Compartir"
            icon={Share2}
            variant="secondary"
            disabled={document.isWorking}
            onClick={document.share}
          />
          <MessageLink label="WhatsApp" icon={MessageCircle} address={links.whatsapp} />
          <MessageLink label="Correo" icon={Mail} address={links.mail} />
        </div>
        {document.error && <Notice variant="danger">{document.error}</Notice>}
        <p className={styles.hint}>
          WhatsApp y correo llevan el resumen; el PDF se adjunta desde lo descargado.
        </p>
        {!links.whatsapp && (
          <p className={styles.hint}>El proveedor no tiene celular en su ficha</p>
        )}
        {!links.mail && <p className={styles.hint}>El proveedor no tiene correo en su ficha</p>}
      </div>
    </SectionCard>
  );
}

interface MessageLinkProps {
  label: string;
  icon: IconComponent;
  address: string | undefined;
}

function MessageLink({ label, icon: Icon, address }: MessageLinkProps) {
  // An anchor has no disabled state, so a missing address gets a disabled button instead.
  if (!address) return <ActionButton label={label} icon={Icon} variant="secondary" disabled />;
  // A mail program opens by itself, and would leave an empty window behind.
  const newWindow = address.startsWith("http") && { target: "_blank", rel: "noreferrer" };
  // When openExternalLink takes the address, the anchor's own navigation is cancelled, or the
  // address would open twice. Otherwise the anchor works as usual.
  function open(event: MouseEvent) {
    if (address && openExternalLink(address)) event.preventDefault();
  }
  return (
    <a className={styles.link} href={address} {...newWindow} onClick={open}>
      <Icon size={20} />
      {label}
    </a>
  );
}
