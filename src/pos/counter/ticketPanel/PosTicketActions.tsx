/*
 * Offers two steps from the ticket: choosing a customer and going on to payment. The pay button
 * takes its words and icon from the session's read-only state, but canCharge alone decides whether
 * it can be pressed. The parent therefore has to count read-only into that value.
 */
import { ArrowRight, Lock, User } from "lucide-react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import type { Customer } from "#core/db/records/customer";
import styles from "./PosTicketActions.module.css";

interface PosTicketActionsProps {
  /**
   * Null shows the plain word "Cliente" and a title that asks for a choice.
   */
  customer: Customer | null;
  canCharge: boolean;
  onOpenCustomerModal: () => void;
  onOpenCheckout: () => void;
}

/**
 * The aria-keyshortcuts attributes only announce F4 and F9 and bind no key, so changing them here
 * doesn't change what the keys do.
 */
export function PosTicketActions(props: PosTicketActionsProps) {
  const { customer, canCharge, onOpenCustomerModal, onOpenCheckout } = props;
  const { isReadOnly } = useSession();
  return (
    <div className={styles.actions}>
      <button
        type="button"
        aria-keyshortcuts="F4"
        title={
          customer
            ? `Cliente: ${customer.name} (Clic para cambiar)`
            : "Seleccionar cliente o mayorista"
        }
        className={styles.customer}
        onClick={onOpenCustomerModal}
      >
        <User size={20} />
        <span className={styles.name}>{customer?.name ?? "Cliente"}</span>
      </button>
      <ActionButton
        label={isReadOnly ? "Bloqueado" : "Pagos"}
        icon={isReadOnly ? Lock : ArrowRight}
        size="lg"
        aria-keyshortcuts="F9"
        title={
          isReadOnly
            ? "Modo Soporte: Ventas deshabilitadas en cuentas de clientes"
            : "Proceder al cobro del ticket"
        }
        className={styles.pay}
        disabled={!canCharge}
        onClick={onOpenCheckout}
      />
    </div>
  );
}
