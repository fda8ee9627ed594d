import { useCallback, useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { scanBeep } from "#app/scanner/scanBeep";
import { useTillKeyboard } from "#app/scanner/useTillKeyboard";
import {
  type BarcodeIndexEntry,
  buildBarcodeIndex,
  lookupBarcode,
} from "#catalog/barcodeIndexRules";
import type { Soles } from "#core/db/money/cents";
import type { Customer } from "#core/db/records/customer";
import type { Packaging, Product } from "#core/db/records/product";
import { applyLineDiscounts, cartLineKey } from "#pos/sales/cartRules";
import { type SoldOutKey, soldOutProblem } from "#salon/soldOut/soldOutRules";
import { scanIntoTicket } from "./scanRules";
import { newShortageText } from "./shortageRules";
import {
  addProduct,
  chooseKeypadMode,
  emptyTicket,
  endTyping,
  type KeypadMode,
  pressNumpad,
  removeLine,
  selectLine,
  stepLine,
  type Ticket,
  type TicketChange,
  targetLine,
  withStockOfNow,
} from "./ticketRules";

export interface CartToast {
  readonly kind: "success" | "error";
  readonly text: string;
}

interface PosCartOptions {
  /** What can be sold now: a scanned code is looked up here. */
  readonly products: readonly Product[];
  readonly allowNegativeStock: boolean;
  /** What the kitchen can't serve today. */
  readonly soldOutIds: ReadonlySet<SoldOutKey>;
  /** A code was read that none of the products has. */
  readonly onCodeNotFound?: ((code: string) => void) | undefined;
  /** Whether a ticket is in progress. It ends with the screen. */
  readonly onCartChange?: ((hasLines: boolean) => void) | undefined;
}

/** The ticket that is being rung up, its customer, and the keys and codes that change it. */
export function usePosCart(options: PosCartOptions) {
  const { products, allowNegativeStock, onCodeNotFound, onCartChange } = options;
  const [ticket, setTicket] = useState(emptyTicket);
  const [ticketNumber, setTicketNumber] = useState(1);
  const [customer, setCustomer] = useState<Customer | null>(null);
  const [toast, setToast] = useState<(CartToast & { readonly lastsMs: number }) | null>(null);
  const barcodes = useMemo(() => buildBarcodeIndex(products), [products]);
  const productsById = useMemo(
    () => new Map(products.map((product) => [product.id, product])),
    [products],
  );

  const say = useCallback((kind: CartToast["kind"], text: string, lastsMs: number) => {
    setToast({ kind, text, lastsMs });
  }, []);

  // Codes can come faster than renders. Each must meet the ticket as the one before it left it.
  const latest = useRef(ticket);
  const change = useCallback<EditTicket>(
    (edit) => {
      const { lines } = latest.current;
      const { ticket: next, notice } = edit(latest.current);
      latest.current = next;
      setTicket(next);
      // Said now, not when the customer has counted out the money.
      const shortage = !allowNegativeStock && newShortageText(lines, next.lines, productsById);
      const text = shortage || notice;
      if (text) say("error", text, 3000);
      return next.lines === lines ? notice : undefined;
    },
    [say, allowNegativeStock, productsById],
  );
  const actions = useMemo(() => ticketActions(change), [change]);

  function scan(code: string) {
    const match = lookupBarcode(barcodes, code);
    take(code, match);
    if (!match) onCodeNotFound?.(code);
  }

  function take(code: string, match: BarcodeIndexEntry | undefined) {
    const soldOutText =
      match && soldOutProblem(match.product, match.packaging, productsById, options.soldOutIds);
    const outcome = scanIntoTicket(latest.current, code, match, allowNegativeStock, soldOutText);
    const kind = outcome.isAdded ? "success" : "error";
    scanBeep(kind);
    say(kind, outcome.message, outcome.isAdded ? 2500 : 3000);
    change(() => outcome); // that a discount is gone matters more than the message before
  }

  /** Refuses here what the sale would refuse: at the checkout the customer has paid by then. */
  function refuseShortage(): boolean {
    const shortage = !allowNegativeStock && newShortageText([], latest.current.lines, productsById);
    if (shortage) say("error", shortage, 3000);
    return Boolean(shortage);
  }

  const handleTypingEnd = () => change((current) => ({ ticket: endTyping(current) }));
  const pressKey = (key: string) => change((current) => pressNumpad(current, key));

  function removeByKey() {
    const line = targetLine(latest.current);
    if (!line) return;
    actions.handleRemoveItem(cartLineKey(line));
    say("error", `Producto quitado: ${line.product.name}`, 1800);
  }

  useTillKeyboard({
    onScan: scan,
    onKey(key) {
      if (key === "Enter") handleTypingEnd();
      else if (key === "Backspace" && latest.current.typed === "") removeByKey();
      else pressKey(key);
    },
    remember() {
      const before = latest.current;
      return () => change(() => ({ ticket: before }));
    },
  });

  useEffect(() => {
    if (!toast) return;
    const timer = setTimeout(() => setToast(null), toast.lastsMs);
    return () => clearTimeout(timer);
  }, [toast]);

  const tellCartChange = useEffectEvent((hasLines: boolean) => onCartChange?.(hasLines));
  const hasLines = ticket.lines.length > 0;
  useEffect(() => {
    tellCartChange(hasLines);
    return () => tellCartChange(false);
  }, [hasLines]);

  return {
    ticket: useMemo(() => withStockOfNow(ticket, products), [ticket, products]),
    /** Another one for each: what was typed for one customer must not meet the next. */
    ticketNumber,
    actions,
    customer,
    setCustomer,
    toast,
    handleKeypadMode: (mode: KeypadMode) => change((current) => chooseKeypadMode(current, mode)),
    handleNumpadPress: pressKey,
    handleTypingEnd,
    refuseShortage,
    /** A product that was just created, or looked up: as if its code had been read. */
    takeProduct(product: Product) {
      const offered = products.find(({ id }) => id === product.id); // with the price of this minute
      take(product.barcode ?? "", { product: offered ?? product });
    },
    handleClearCart() {
      change(() => ({ ticket: emptyTicket }));
      setTicketNumber((number) => number + 1);
      setCustomer(null);
    },
  };
}

export type PosCart = ReturnType<typeof usePosCart>;

/** Says why the lines stayed as they were. */
type EditTicket = (edit: (current: Ticket) => TicketChange) => string | undefined;

/** Made anew only with the products, so that a line is drawn again only when something on it changes. */
const ticketActions = (change: EditTicket) => ({
  handleSelectProduct: (product: Product, packaging?: Packaging, quantity?: number) =>
    change((current) => addProduct(current, product, packaging, quantity)),
  handleSelectLine: (key: string) => change((current) => ({ ticket: selectLine(current, key) })),
  handleUpdateQuantity: (key: string, step: 1 | -1) =>
    change((current) => stepLine(current, key, step)),
  handleRemoveItem: (key: string) => change((current) => ({ ticket: removeLine(current, key) })),
  handleApplyDiscounts: (discounts: ReadonlyMap<string, Soles>) =>
    change((current) => ({
      ticket: { ...current, lines: applyLineDiscounts(current.lines, discounts) },
    })),
});

export type TicketActions = ReturnType<typeof ticketActions>;
