import { maxTypedQuantity } from "#catalog/typedQuantityRules";
import { parseNumberInput, roundTo, sumRounded } from "#core/db/money/numbers";
import type { Packaging, Product, ProductUnit } from "#core/db/records/product";
import {
  type CartLine,
  cartLineKey,
  lineSubtotal,
  pickPackaging,
  unsellableText,
} from "#pos/sales/cartRules";

/** What is typed is a quantity, or a price: those are the catalogue's, and typing one changes nothing. */
export type KeypadMode = "QTY" | "PRICE";

export interface Ticket {
  readonly lines: readonly CartLine[];
  /** The line that the numpad acts on. */
  readonly selectedKey: string | null;
  /** What the numpad has written into that line so far. */
  readonly typed: string;
  readonly keypadMode: KeypadMode;
}

/** Whatever else changes the ticket begins the typing anew: what comes next is a quantity. */
const newTyping = { typed: "", keypadMode: "QTY" } as const;

export const emptyTicket: Ticket = { lines: [], selectedKey: null, ...newTyping };

/** The ticket after a change, and what the cashier should know about it. */
export interface TicketChange {
  readonly ticket: Ticket;
  readonly notice?: string | undefined;
}

/** Touching a product again and again stops here; more has to be typed. */
export const maxCountedQuantity = 99;
const minQuantity = 0.001;

/** Deliveries and other tills move the stock while a ticket is rung up. Its prices stay. */
export function withStockOfNow(ticket: Ticket, products: readonly Product[]): Ticket {
  const lines = ticket.lines.map((line) => {
    const now = products.find(({ id }) => id === line.product.id);
    if (!now || now.currentStock === line.product.currentStock) return line;
    return { ...line, product: { ...line.product, currentStock: now.currentStock } };
  });
  return { ...ticket, lines };
}

/** Adds one unit or package, or the given quantity of what is sold by measure. Refused, it leaves the lines as they are. */
export function addProduct(
  ticket: Ticket,
  product: Product,
  wantedPackaging?: Packaging,
  quantity?: number,
): TicketChange {
  const packaging = pickPackaging(product, wantedPackaging);
  const added = { product, ...(packaging && { packaging }) };
  const unsellable = unsellableText(added);
  if (unsellable) return { ticket, notice: unsellable };
  const key = cartLineKey(added);
  const line = findLine(ticket, key);
  const measured = packaging ? undefined : quantity;

  const sum = sumRounded([line?.quantity ?? 0, measured ?? 1], 3);
  if (sum > maxTypedQuantity) {
    const notice = `No se agrego: ${product.name} pasaria de ${maxTypedQuantity} en una linea`;
    return { ticket, notice };
  }
  if (measured === undefined && sum > maxCountedQuantity) {
    const notice = `No se agregó: para más de ${maxCountedQuantity}, escribe la cantidad de ${product.name}`;
    return { ticket: selectLine(ticket, key), notice };
  }
  if (line) return { ticket: changeLine(ticket, line, sum), notice: lostDiscountNotice(line) };
  const lines = [...ticket.lines, withQuantity(added, sum)];
  return { ticket: { lines, selectedKey: key, ...newTyping } };
}

/** Counts the line up or down. Counted down to nothing it leaves the ticket, and its key stays selected. */
export function stepLine(ticket: Ticket, key: string, step: number): TicketChange {
  const line = findLine(ticket, key);
  if (!line) return { ticket };
  const next =
    step > 0 ? stepUpQuantity(line.quantity, step) : sumRounded([line.quantity, step], 3);
  const changed = changeLine(ticket, line, next);
  const lines = changed.lines.filter(({ quantity }) => quantity > 0);
  return { ticket: { ...changed, lines }, notice: lostDiscountNotice(line) };
}

const stepUpQuantity = (quantity: number, step: number): number =>
  Math.max(quantity, Math.min(maxCountedQuantity, sumRounded([quantity, step], 3)));

export function setLineQuantity(ticket: Ticket, key: string, wanted: number): TicketChange {
  const line = findLine(ticket, key);
  if (!line) return { ticket };
  const quantity = line.packaging ? clamp(Math.round(wanted), 1) : clamp(wanted, minQuantity);
  if (quantity === line.quantity) return { ticket };
  const lines = replaceLine(ticket.lines, withQuantity(line, quantity));
  return { ticket: { ...ticket, lines, ...newTyping }, notice: lostDiscountNotice(line) };
}

const clamp = (quantity: number, least: number): number =>
  Math.min(maxTypedQuantity, Math.max(least, quantity));

export function removeLine(ticket: Ticket, key: string): Ticket {
  const lines = ticket.lines.filter((line) => cartLineKey(line) !== key);
  if (ticket.selectedKey !== key) return { ...ticket, lines, ...newTyping };
  const last = lines.at(-1);
  return { lines, selectedKey: last ? cartLineKey(last) : null, ...newTyping };
}

export const selectLine = (ticket: Ticket, key: string): Ticket => ({
  ...ticket,
  selectedKey: key,
  ...newTyping,
});

/** The line that a key press without any other aim means. */
export const targetLine = (ticket: Ticket): CartLine | undefined =>
  selectedLine(ticket) ?? ticket.lines.at(-1);

export const selectedLine = ({ lines, selectedKey }: Ticket): CartLine | undefined =>
  lines.find((line) => cartLineKey(line) === selectedKey);

export const chooseKeypadMode = (ticket: Ticket, keypadMode: KeypadMode): TicketChange => ({
  ticket: { ...ticket, typed: "", keypadMode },
  notice: keypadMode === "PRICE" ? fixedPricesNotice : undefined,
});

const fixedPricesNotice = "Los precios vienen del catálogo. Para escribir la cantidad, toca Cant.";

/** A digit, "." or "Backspace". Every press sets the quantity of the selected line anew: 1, then 12. */
export function pressNumpad(ticket: Ticket, key: string): TicketChange {
  if (ticket.selectedKey === null || ticket.lines.length === 0) return { ticket };
  const typed = numpadText(ticket.typed, key);
  // Kept all the same: Backspace takes it back before it takes a product.
  if (ticket.keypadMode === "PRICE") {
    return { ticket: { ...ticket, typed }, notice: fixedPricesNotice };
  }
  const line = selectedLine(ticket);
  const quantity = line && typedLineQuantity(line, typed);
  const packaging = key === "." ? line?.packaging : undefined;
  const notice = packaging && wholePackagesNotice(packaging);
  if (!quantity) return { ticket: { ...ticket, typed }, notice };
  const change = setLineQuantity(ticket, ticket.selectedKey, quantity);
  return { ticket: { ...change.ticket, typed }, notice: notice ?? change.notice };
}

const wholePackagesNotice = ({ name }: Packaging): string =>
  `${name} va en números enteros: agrega lo suelto aparte, por unidad`;

/** What is typed next begins anew. */
export const endTyping = (ticket: Ticket): Ticket => ({ ...ticket, typed: "" });

const maxTypedLength = 6;

function numpadText(typed: string, key: string): string {
  if (key === "Backspace") return typed.slice(0, -1);
  if (key === ".") return typed.includes(".") ? typed : `${typed || "0"}.`;
  return typed.length >= maxTypedLength ? typed : typed + key;
}

const measuredUnits: readonly ProductUnit[] = ["KG", "LT", "GR"];

/** Nothing while no quantity is written. What is sold by the piece gets a fraction only when a point was typed. */
function typedLineQuantity({ product, packaging }: CartLine, typed: string): number | undefined {
  const typedNumber = parseNumberInput(typed);
  if (!(typedNumber > 0)) return undefined;
  const canBeFraction = measuredUnits.includes(product.unit) || typed.includes(".");
  return !packaging && canBeFraction
    ? clamp(roundTo(typedNumber, 3), minQuantity)
    : clamp(Math.trunc(typedNumber), 1);
}

const findLine = (ticket: Ticket, key: string): CartLine | undefined =>
  ticket.lines.find((line) => cartLineKey(line) === key);

const changeLine = (ticket: Ticket, line: CartLine, quantity: number): Ticket => ({
  lines: replaceLine(ticket.lines, withQuantity(line, quantity)),
  selectedKey: cartLineKey(line),
  ...newTyping,
});

function replaceLine(lines: readonly CartLine[], changed: CartLine): CartLine[] {
  const key = cartLineKey(changed);
  return lines.map((line) => (cartLineKey(line) === key ? changed : line));
}

/** A discount was agreed on for the old quantity, so it goes. */
function withQuantity(
  { product, packaging }: Pick<CartLine, "product" | "packaging">,
  quantity: number,
): CartLine {
  const line = { product, ...(packaging && { packaging }) };
  return { ...line, quantity, subtotal: lineSubtotal(line, quantity) };
}

const lostDiscountNotice = ({ discount, product }: CartLine): string | undefined =>
  discount ? `Se quito el descuento de ${product.name}: cambio la cantidad` : undefined;
