/*
 * Puts the ticket column together, from the header and the lines down to the totals, the pay
 * button and the keypad. The cart comes in as one object with the ticket, the customer and the
 * handlers. From its lines, the session and the stock setting the panel works out what each child
 * may do. Presses go back to the cart's handlers or the parent's callbacks, and the panel keeps no
 * state of its own. While the ticket is empty, it can name the last sale and offer its receipt.
 */
import { Delete, ShoppingBasket } from "lucide-react";
import { hasSalonModule } from "#admin/modules/storeModuleRules";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { Notice } from "#app/widgets/Notice";
import { isDish } from "#catalog/menuItemRules";
import { formatTime } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import type { Sale } from "#core/db/records/sale";
import { cartLineKey, unitsInCart } from "#pos/sales/cartRules";
import { saleNumber } from "#pos/sales/saleTextRules";
import { canSellOneMore } from "../grid/productGridRules";
import { lacksStock } from "../ticket/lineRules";
import { maxCountedQuantity } from "../ticket/ticketRules";
import type { PosCart } from "../ticket/usePosCart";
import { ClearTicketButton } from "./ClearTicketButton";
import { PosNumpad } from "./PosNumpad";
import { PosTicketActions } from "./PosTicketActions";
import { PosTicketLine } from "./PosTicketLine";
import styles from "./PosTicketPanel.module.css";
import { PosTicketTotals } from "./PosTicketTotals";

interface PosTicketPanelProps {
  cart: PosCart;
  /** Named while the ticket is empty. */
  lastSale: Sale | null;
  /**
   * Gets the same sale that the notice names, and is reachable only while the ticket is empty.
   */
  onShowReceipt: (sale: Sale) => void;
  /**
   * Whether sales may go beyond the stock. It goes into the rule for one more unit, and it is also
   * a condition of the "Sin stock" mark: when false, no line carries that mark.
   */
  allowNegativeStock: boolean;
  onOpenCustomerModal: () => void;
  onOpenDiscount: () => void;
  onOpenCheckout: () => void;
}

export function PosTicketPanel(props: PosTicketPanelProps) {
  const { cart, lastSale, allowNegativeStock } = props;
  const { store, isReadOnly } = useSession();
  // Matters only for the kitchen warning, which needs both this and at least one dish among the
  // lines. The store may be missing, hence the optional access.
  const servesTables = hasSalonModule(store?.businessType, store?.activeModules);
  const { lines, selectedKey } = cart.ticket;
  // Swaps the list for the empty state, hides the count and the clear button, and turns off
  // charging and discounts.
  const isEmpty = lines.length === 0;

  // Charging and discounts both need a line and a session that isn't read-only; the pay button
  // relies on this check, as it makes none itself. The header counts lines, not units: twelve of
  // one product are one "producto", while the same product loose and by package counts as two.
  return (
    <section aria-label="Ticket de Venta" className={styles.panel}>
      <header className={styles.header}>
        <h2 className={styles.title}>Ticket de Venta</h2>
        {!isEmpty && (
          <>
            <span className={styles.count}>
              {lines.length} {lines.length === 1 ? "producto" : "productos"}
            </span>
            <span
              className={styles.hint}
              title="Presiona la tecla arriba de Enter (Backspace) para quitar el producto"
            >
              <Delete size={16} />
              Quitar
            </span>
            <ClearTicketButton lineCount={lines.length} onClear={cart.handleClearCart} />
          </>
        )}
      </header>
      {isEmpty ? (
        <div className={styles.lines}>
          {lastSale && (
            <Notice
              action={
                <ActionButton
                  label="Ver recibo"
                  variant="secondary"
                  onClick={() => props.onShowReceipt(lastSale)}
                />
              }
            >
              La última venta quedó registrada: {saleNumber(lastSale)} por{" "}
              {moneyText(lastSale.totalAmount)}, a las {formatTime(lastSale.createdAt)}.
            </Notice>
          )}
          <EmptyState
            icon={ShoppingBasket}
            title="Ticket vacio"
            description="Haz clic en cualquier producto del catalogo para comenzar."
          />
        </div>
      ) : (
        <ul aria-label="Productos del ticket" className={styles.lines}>
          {lines.map((line) => {
            // Serves both as React's key and to find the selected line, so it has to be unique
            // within the ticket. The packaging is part of it for that reason.
            const key = cartLineKey(line);
            const { product, packaging, quantity } = line;
            // Counts the product's units over all lines, not just this one: 3 loose and 2 packs of
            // 12 take 27. With this line's quantity alone, the stock rule would miss what the
            // other line takes.
            const taken = unitsInCart(lines, product.id);
            // Stepping up has two limits. The quantity must be below maxCountedQuantity, and the
            // stock rule must allow one more. That rule also gets the packaging, since a step on a
            // packed line takes all the units of a package.
            return (
              <PosTicketLine
                key={key}
                line={line}
                isSelected={key === selectedKey}
                isWithoutStock={allowNegativeStock && lacksStock(line, lines)}
                canStepUp={
                  quantity < maxCountedQuantity &&
                  canSellOneMore(product, packaging, taken, allowNegativeStock)
                }
                actions={cart.actions}
              />
            );
          })}
        </ul>
      )}
      <PosTicketTotals lines={lines} />
      {servesTables && lines.some(({ product }) => isDish(product)) && (
        <Notice variant="warning">
          Cocina no recibe los platos que cobras aquí: pídelos en Salón, «Para llevar o mostrador».
        </Notice>
      )}
      <PosTicketActions
        customer={cart.customer}
        canCharge={!isEmpty && !isReadOnly}
        onOpenCustomerModal={props.onOpenCustomerModal}
        onOpenCheckout={props.onOpenCheckout}
      />
      <PosNumpad
        canDiscount={!isEmpty && !isReadOnly}
        hasDiscount={lines.some(({ discount }) => discount)}
        mode={cart.ticket.keypadMode}
        onChangeMode={cart.handleKeypadMode}
        onPress={cart.handleNumpadPress}
        onOpenDiscount={props.onOpenDiscount}
      />
    </section>
  );
}
