import { MessageCircle } from "lucide-react";
import { useId } from "react";
import { openExternalLink } from "#app/host/nativeHost";
import { useSession } from "#app/session";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { customerChatLink } from "#customers/customerChatLink";
import type { ServiceOrderDetailData } from "../detail/useServiceOrderDetail";
import { businessNameOf } from "../papers/paperBlockRules";
import styles from "./ServiceMessageDialog.module.css";
import {
  type ServiceMessage,
  serviceMessageLabels,
  serviceMessageText,
} from "./serviceMessageRules";

interface ServiceMessageDialogProps {
  detail: ServiceOrderDetailData;
  /** The most fitting first. */
  messages: readonly ServiceMessage[];
  /** The conversation was opened. Whether anything is sent there nobody knows. */
  onSent: (message: ServiceMessage) => void;
  onClose: () => void;
}

/** Prepared messages to the owner of a device. */
export function ServiceMessageDialog(props: ServiceMessageDialogProps) {
  const { detail, messages, onSent, onClose } = props;
  const { customerPhone } = detail.order;
  const { store } = useSession();
  const isReachable = customerChatLink(customerPhone, "") !== null;
  return (
    <ModalShell id={useId()} title="Avisar por WhatsApp" icon={MessageCircle} onClose={onClose}>
      {!isReachable && (
        <Notice variant="danger">El celular del cliente no es válido: corrígelo en el CRM.</Notice>
      )}
      {isReachable && (
        <ul className={styles.messages}>
          {messages.map((message, index) => {
            const text = serviceMessageText(message, detail, businessNameOf(store));
            const href = customerChatLink(customerPhone, text) ?? "";
            return (
              <li key={message}>
                <a
                  href={href}
                  target="_blank"
                  rel="noopener noreferrer"
                  className={styles.message}
                  onClick={(event) => {
                    if (openExternalLink(href)) event.preventDefault();
                    onSent(message);
                  }}
                >
                  <span className={styles.title}>
                    {serviceMessageLabels[message]}
                    {index === 0 && <StatusBadge variant="brand">Sugerido</StatusBadge>}
                  </span>
                  <span className={styles.text}>{text}</span>
                </a>
              </li>
            );
          })}
        </ul>
      )}
    </ModalShell>
  );
}
