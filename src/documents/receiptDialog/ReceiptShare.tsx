import { FileText, MessageCircle } from "lucide-react";
import { useState } from "react";
import { openExternalLink } from "#app/host/nativeHost";
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { TextField } from "#app/widgets/TextField";
import type { Sale } from "#core/db/records/sale";
import type { Tenant } from "#core/db/records/tenant";
import styles from "./ReceiptShare.module.css";
import { useReceiptWhatsapp } from "./useReceiptWhatsapp";

interface ReceiptShareProps {
  sale: Sale;
  tenant: Tenant | null | undefined;
}

const title = "Enviar por WhatsApp";

/** Sends the receipt to the customer's phone. */
export function ReceiptShare(props: ReceiptShareProps) {
  const [isOpen, setIsOpen] = useState(false);
  return isOpen ? (
    <SharePanel {...props} />
  ) : (
    <ActionButton
      label={title}
      icon={MessageCircle}
      variant="secondary"
      onClick={() => setIsOpen(true)}
    />
  );
}

function SharePanel({ sale, tenant }: ReceiptShareProps) {
  const { phone, setPhone, isPhoneWrong, link, error, sharePdf } = useReceiptWhatsapp(sale, tenant);

  function openChat() {
    if (link && !openExternalLink(link)) window.open(link, "_blank", "noopener");
  }

  return (
    <fieldset className={styles.panel}>
      <legend className="visually-hidden">{title}</legend>
      <TextField
        label="Celular del cliente"
        type="tel"
        inputMode="numeric"
        placeholder="987 654 321"
        autoFocus
        value={phone}
        onChange={setPhone}
        hint={isPhoneWrong && "Escribe un celular de 9 dígitos que empiece en 9."}
      />
      {error && <Notice variant="danger">{error}</Notice>}
      <div className={styles.buttons}>
        <ActionButton
          label="Abrir WhatsApp"
          icon={MessageCircle}
          variant="secondary"
          disabled={!link}
          onClick={openChat}
        />
        <ActionButton
          label="Compartir PDF"
          icon={FileText}
          variant="secondary"
          isBusy={sharePdf.isRunning}
          onClick={sharePdf.run}
        />
      </div>
    </fieldset>
  );
}
