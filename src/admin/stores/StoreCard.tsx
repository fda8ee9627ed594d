/*
 * Draws one store as a card: its name and place in the business, its contact details, today's
 * sales, the product count and whether a cash shift is open. All of it comes from the summary
 * passed in, and the card keeps no state. The footer of the active store holds a text instead of
 * the button, so onSwitch can't be called from there.
 */
import { ArrowLeftRight, MapPin, Phone, Store } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { classNames } from "#app/widgets/classNames";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { moneyText } from "#core/db/money/soles";
import styles from "./StoreCard.module.css";
import { storeCardName } from "./storeScopeRules";
import type { StoreSummary } from "./storeSummaries";

interface StoreCardProps {
  summary: StoreSummary;
  onSwitch: () => void;
}

export function StoreCard({ summary, onSwitch }: StoreCardProps) {
  // The cashier's name is optional even while a shift is open, so it is read further down, where
  // "Cajero" stands in for a missing or empty one.
  const { tenant, isActive, salesToday, productCount, hasOpenShift } = summary;
  const { tradeName, storeName, isBranch, address, phone } = tenant;
  // Heading and accessible label share this name. With tradeName "Mi pan" and storeName "Sede
  // Norte" the heading is "Sede Norte" and the line below starts with "Mi pan · ". Without a
  // storeName the trade name is already the heading, so that line leaves it out.
  const name = storeCardName(tenant);
  return (
    <article aria-label={name} className={classNames(styles.card, isActive && styles.active)}>
      <div className={styles.signs}>
        <span className={styles.icon}>
          <Store size={20} />
        </span>
        <StatusBadge variant={isActive ? "brand" : "neutral"}>
          {isActive ? "Activa Ahora" : "Sede Conectada"}
        </StatusBadge>
      </div>
      <header className={styles.names}>
        <h3>{name}</h3>
        <p>
          {tradeName && storeName && `${tradeName} · `}
          {isBranch ? "Sucursal Vinculada" : "Tienda Matriz Principal"}
        </p>
      </header>
      <p className={styles.contact}>
        <MapPin size={16} />
        {address || "Sin direccion registrada"}
      </p>
      <p className={styles.contact}>
        <Phone size={16} />
        {phone || "Sin telefono"}
      </p>
      <dl className={styles.figures}>
        <div>
          <dt>Ventas de Hoy</dt>
          <dd>{moneyText(salesToday)}</dd>
        </div>
        <div>
          <dt>Catalogo</dt>
          <dd>{productCount} un.</dd>
        </div>
      </dl>
      <p className={styles.drawer}>
        Caja en Tienda:
        <span className={classNames(styles.shift, hasOpenShift && styles.open)}>
          {hasOpenShift
            ? `Turno Abierto (${summary.activeShiftCashier || "Cajero"})`
            : "Caja Cerrada"}
        </span>
      </p>
      <footer className={styles.footer}>
        {isActive ? (
          "Estas operando en esta tienda"
        ) : (
          <ActionButton
            label="Cambiar a esta Tienda"
            icon={ArrowLeftRight}
            variant="secondary"
            onClick={onSwitch}
          />
        )}
      </footer>
    </article>
  );
}
