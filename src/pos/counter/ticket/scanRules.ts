/*
 * Turns a read code and the catalogue entry found for it into a new ticket and a message for the
 * cashier. The checks run from unknown code through sold out, missing size and too little stock
 * for a package; the first that fails ends the scan, and what passes goes to `addProduct`, which
 * may still refuse. Too little stock for a loose unit doesn't stop it here.
 */
import type { BarcodeIndexEntry } from "#catalog/barcodeIndexRules";
import { productSaleMode } from "#catalog/saleModeRules";
import { formatFixed } from "#core/db/money/numbers";
import { unitsInCart } from "#pos/sales/cartRules";
import { canSellOneMore } from "../grid/productGridRules";
import { addProduct, endTyping, selectedLine, type Ticket, type TicketChange } from "./ticketRules";

interface ScanOutcome extends TicketChange {
  /** False: the product is not on the ticket. */
  readonly isAdded: boolean;
  readonly message: string;
}

/** What a scanned code does to the ticket. */
export function scanIntoTicket(
  ticket: Ticket,
  code: string,
  match: BarcodeIndexEntry | undefined,
  allowNegativeStock: boolean,
  /** Why the kitchen can't serve it today. */
  soldOutText: string | null = null,
): ScanOutcome {
  // The lines stay, but the typed digits are dropped, so the next digit starts a new number
  // instead of extending the old one.
  const refuse = (message: string, refused = ticket): ScanOutcome => ({
    ticket: endTyping(refused),
    message,
    isAdded: false,
  });
  if (!match) return refuse(`Codigo no encontrado: "${code}"`);
  if (soldOutText) return refuse(soldOutText);

  const { product, packaging } = match;
  if (!packaging && productSaleMode(product) === "SIZES") {
    return refuse(`${product.name} se vende por tamaño: tócalo y elige`);
  }
  const reservedUnits = unitsInCart(ticket.lines, product.id);
  if (packaging && !canSellOneMore(product, packaging, reservedUnits, allowNegativeStock)) {
    return refuse(`Stock insuficiente para ${packaging.name} de ${product.name}`);
  }

  const name = packaging
    ? `${packaging.name} x${packaging.unitsPerPackage} de ${product.name}`
    : product.name;
  const change = addProduct(ticket, product, packaging);
  // A notice alone is no refusal, since a lost discount brings one too. Refused is what hands back
  // the very same `lines` array; `change.ticket` is passed on because its selection may have
  // moved.
  if (change.ticket.lines === ticket.lines && change.notice) {
    return refuse(change.notice, change.ticket);
  }
  const line = selectedLine(change.ticket); // it keeps its price where the catalogue's has changed since
  const price = formatFixed((line?.packaging ?? line?.product ?? product).price, 2);
  return { ...change, message: `Escaneado: ${name} (S/ ${price})`, isAdded: true };
}
