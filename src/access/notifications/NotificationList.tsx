import { ChevronRight, TriangleAlert } from "lucide-react";
import { useSession } from "#app/session";
import { ApprovalRequestCard } from "./ApprovalRequestCard";
import styles from "./NotificationList.module.css";
import type { NegativeNotice, Notifications } from "./useNotifications";

interface NotificationListProps {
  notifications: Notifications;
  onOpenInvoices: () => void;
}

export function NotificationList({ notifications, onOpenInvoices }: NotificationListProps) {
  const { isAdmin, requests, negative, decide } = notifications;
  const { stores } = useSession();
  return (
    <div className={styles.list}>
      <h2>Notificaciones</h2>
      {!isAdmin && <p className={styles.hint}>Mis solicitudes de las últimas 12 horas</p>}
      {negative && (
        <button type="button" className={styles.negative} onClick={onOpenInvoices}>
          <TriangleAlert size={20} />
          <span>
            <strong>Hay productos que llevan varios días en negativo.</strong>
            <span>¿Se ha olvidado de subir alguna factura?</span>
            <span className={styles.hint}>{negativeText(negative)}</span>
          </span>
          <ChevronRight size={20} />
        </button>
      )}
      {requests.length === 0 && !negative && <p>No hay notificaciones.</p>}
      {requests.map((request) => {
        const store = stores.find(({ id }) => id === request.tenantId);
        return (
          <ApprovalRequestCard
            key={request.id}
            request={request}
            storeName={store?.tradeName || store?.businessName}
            onDecide={decide}
          />
        );
      })}
    </div>
  );
}

function negativeText({ count, oldestDays }: NegativeNotice): string {
  const products = count === 1 ? "1 producto" : `${count} productos`;
  return `${products} · el más antiguo, ${oldestDays} ${oldestDays === 1 ? "día" : "días"}`;
}
