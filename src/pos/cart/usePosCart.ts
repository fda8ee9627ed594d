import { useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { scanBeep } from "#app/scanner/scanBeep";
import { buildBarcodeIndex, lookupBarcode } from "#catalog/barcodeIndexRules";
import type { Soles } from "#core/db/money/cents";
import type { Customer } from "#core/db/records/customer";
import type { Packaging, Product } from "#core/db/records/product";
import { applyLineDiscounts, cartLineKey } from "../cartRules";
import { useTillKeyboard } from "../keyboard/useTillKeyboard";
import { scanIntoTicket } from "./scanRules";
import {
  addProduct,
  emptyTicket,
  pressNumpad,
  removeLine,
  selectLine,
  stepLine,
  type Ticket,
  type TicketChange,
  targetLine,
} from "./ticketRules";

export interface CartToast {
  readonly kind: "success" | "error";
  readonly text: string;
}

/** What the numpad writes into the selected line. Prices are those of the catalogue: nothing changes them here. */
export type KeypadMode = "QTY" | "PRICE";

interface PosCartOptions {
  /** What can be sold now: a scanned code is looked up here. */
  readonly products: readonly Product[];
  readonly allowNegativeStock: boolean;
  /** Whether a ticket is in progress. It ends with the screen. */
  readonly onCartChange?: ((hasLines: boolean) => void) | undefined;
}

/** The ticket that is being rung up, its customer, and the keys and codes that change it. */
export function usePosCart({ products, allowNegativeStock, onCartChange }: PosCartOptions) {
  const [ticket, setTicket] = useState(emptyTicket);
  const [customer, setCustomer] = useState<Customer | null>(null);
  const [toast, setToast] = useState<(CartToast & { readonly lastsMs: number }) | null>(null);
  const [keypadMode, setKeypadMode] = useState<KeypadMode>("QTY");
  const barcodes = useMemo(() => buildBarcodeIndex(products), [products]);

  // Codes can come faster than renders. Each must meet the ticket as the one before it left it.
  const latest = useRef(ticket);
  function replace(next: Ticket) {
    latest.current = next;
    setTicket(next);
  }

  function say(kind: CartToast["kind"], text: string, lastsMs: number) {
    setToast({ kind, text, lastsMs });
  }

  function apply(change: TicketChange) {
    replace(change.ticket);
    if (change.notice) say("error", change.notice, 3000);
  }

  function scan(code: string) {
    const match = lookupBarcode(barcodes, code);
    const outcome = scanIntoTicket(latest.current, code, match, allowNegativeStock);
    const kind = outcome.isAdded ? "success" : "error";
    scanBeep(kind);
    say(kind, outcome.message, outcome.isAdded ? 2500 : 3000);
    apply(outcome); // that a discount is gone matters more than the message before
  }

  function pressKey(key: string) {
    if (keypadMode === "QTY") apply(pressNumpad(latest.current, key));
  }

  function removeByKey() {
    const line = targetLine(latest.current);
    if (!line) return;
    replace(removeLine(latest.current, cartLineKey(line)));
    say("error", `Producto quitado: ${line.product.name}`, 1800);
  }

  useTillKeyboard({
    onScan: scan,
    onKey(key) {
      if (key === "Backspace" || key === "Delete") removeByKey();
      else if (/^[\d.,]$/.test(key)) pressKey(key.replace(",", "."));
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
    ticket,
    customer,
    setCustomer,
    toast,
    handleSelectProduct: (product: Product, packaging?: Packaging, quantity?: number) =>
      apply(addProduct(latest.current, product, packaging, quantity)),
    handleSelectLine: (key: string) => replace(selectLine(latest.current, key)),
    handleUpdateQuantity: (key: string, step: 1 | -1) => apply(stepLine(latest.current, key, step)),
    keypadMode,
    handleKeypadMode(mode: KeypadMode) {
      setKeypadMode(mode);
      replace({ ...latest.current, typed: "" });
    },
    handleNumpadPress: pressKey,
    handleRemoveItem: (key: string) => replace(removeLine(latest.current, key)),
    handleApplyDiscounts: (discounts: ReadonlyMap<string, Soles>) =>
      replace({ ...latest.current, lines: applyLineDiscounts(latest.current.lines, discounts) }),
    handleClearCart() {
      replace(emptyTicket);
      setCustomer(null);
    },
  };
}

export type PosCart = ReturnType<typeof usePosCart>;
