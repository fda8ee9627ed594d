import { FileText, MessageCircle } from "lucide-react";
import { useState } from "react";
import { openExternalLink } from "#app/host/nativeHost";
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { TextField } from "#app/widgets/TextField";
import type { Sale } from "#core/db/records/sale";
import styles from "./ReceiptShare.module.css";
import { useReceiptWhatsapp } from "./useReceiptWhatsapp";

const title = "Enviar por WhatsApp";

/** Sends the receipt to the customer's phone. */
export function ReceiptShare({ sale }: { sale: Sale }) {
  const [isOpen, setIsOpen] = useState(false);
  return isOpen ? (
    <SharePanel sale={sale} />
  ) : (
    <ActionButton
      label={title}
      icon={MessageCircle}
      variant="secondary"
      onClick={() => setIsOpen(true)}
    />
  );
}

function SharePanel({ sale }: { sale: Sale }) {
  const { phone, setPhone, isPhoneWrong, link, error, sharePdf } = useReceiptWhatsapp(sale);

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
