import { useEffect, useEffectEvent, useMemo } from "react";
import { flushSync } from "react-dom";
import { openDialog } from "#app/scanner/openDialog";
import { scanBeep } from "#app/scanner/scanBeep";
import { barcodeInputMarker } from "#app/scanner/useKeyboardWedgeScanner";
import { type KeyTaker, keyTakerOf } from "#app/scanner/useTillKeyboard";
import { dismissToast, showToast } from "#app/widgets/toasts";
import { type BarcodeIndex, buildBarcodeIndex, lookupBarcode } from "#catalog/barcodeIndexRules";
import type { Product } from "#core/db/records/product";
import { createTillKeys, type KeyPlace, longestNumber, pauseMs } from "./tillKeys";

/** Now even a reader that stumbles is through. */
const endMs = 300;

/**
 * Hears every key of the workplace, once for all its screens. It knows the store's codes: they go to the ticket, or to
 * the open dialog, which refuses them unless it asked for codes. Digits for the ticket or the payment are held back for
 * a moment: a reader's code must not even flash by as a quantity.
 */
export function useWorkplaceKeyboard(products: readonly Product[]): void {
  const barcodes = useMemo(() => {
    let index: BarcodeIndex | undefined; // every sale changes products: most lists are never asked
    return () => (index ??= buildBarcodeIndex(products));
  }, [products]);
  const isProductCode = useEffectEvent(
    (text: string) => lookupBarcode(barcodes(), text) !== undefined,
  );
  useEffect(() => hearKeys((text) => isProductCode(text)), []);
}

function hearKeys(isProductCode: (text: string) => boolean): () => void {
  const keys = createTillKeys<() => void>(isProductCode);
  let dialog: Element | null = null;
  let held: string[] = [];
  let heldAt = 0;
  let holding: ReturnType<typeof setTimeout>;
  let ending: ReturnType<typeof setTimeout>;

  function drop() {
    clearTimeout(holding);
    held = [];
  }

  function release() {
    const waiting = held;
    drop();
    // Each key must meet what the one before it has changed.
    for (const key of waiting) flushSync(() => keyTakerOf(dialog)?.onKey?.(key));
  }

  function startAnew() {
    clearTimeout(ending);
    keys.forget();
    drop();
  }

  /** So many keys at such a pace come from a reader. */
  function releaseUnlessCode() {
    if (held.length <= longestNumber) release();
    else drop();
  }

  function handOn({ code, before }: { code: string; before: () => void }) {
    drop();
    before();
    const taker = keyTakerOf(dialog);
    if (!taker?.onScan) return refuseCode(dialog);
    if (taker.onKey) leaveField(dialog); // the digits that follow are how many of it
    taker.onScan(code);
  }

  function endCode() {
    const code = openDialog() === dialog && keys.pause();
    if (code) handOn(code);
  }

  function handleKeyDown(event: KeyboardEvent) {
    const focused = document.activeElement;
    const topmost = openDialog();
    if (topmost !== dialog) startAnew();
    dialog = topmost;
    const taker = keyTakerOf(dialog);
    if (!dialog && !taker) return;
    if (focused?.hasAttribute(barcodeInputMarker)) {
      if (event.key === "Enter") event.preventDefault();
      return startAnew();
    }
    if (event.repeat) {
      if (event.key === "Enter")
        event.preventDefault(); // held down it still counts once
      else keys.forget(); // such as Backspace: nobody knows how much it has left
      return;
    }
    if (event.ctrlKey || event.altKey || event.metaKey) {
      if (/^[a-z]$/i.test(event.key)) keys.forget(); // such as Ctrl+A: what comes now replaces the rest
      return;
    }

    // On a busy device a key can be heard before the timer. It must still meet what came before the pause.
    if (held.length > 0 && event.timeStamp - heldAt > pauseMs) releaseUnlessCode();
    const takesKeys = taker?.onKey !== undefined;
    const meaning = keys.read({
      key: event.key,
      time: event.timeStamp,
      place: placeOf(focused, dialog !== null, takesKeys),
      before: rememberAll(focused, taker),
      codes: taker?.onScan && (takesKeys ? "TYPED" : "READ"),
      maxDigits: taker?.maxDigits,
    });
    clearTimeout(ending);
    ending = setTimeout(endCode, endMs);
    if (meaning.kind === "other") {
      // A function key counts on what was typed before it; a code's capital letter doesn't.
      if (event.key.length > 1 && event.key !== "Shift") release();
      return;
    }
    if (meaning.kind === "till" && !takesKeys && meaning.key !== "Enter") return;
    event.preventDefault();
    if (meaning.kind === "till") {
      held.push(meaning.key);
      heldAt = event.timeStamp;
      clearTimeout(holding);
      if (meaning.key === "Enter") release();
      else holding = setTimeout(releaseUnlessCode, pauseMs);
      return;
    }
    event.stopPropagation();
    if (meaning.kind === "code") handOn(meaning);
  }

  function handlePointerDown() {
    keys.forget();
    release();
  }

  /** After a tap the keys are the till's again: Enter must not press the same button once more. */
  function handleClick(event: MouseEvent) {
    const isByKeyboard = event.detail === 0;
    const topmost = openDialog();
    if (isByKeyboard || !keyTakerOf(topmost)?.onKey) return;
    if (!(event.target instanceof Element && event.target.closest("button, a"))) return;
    leaveField(topmost);
  }

  // Before any field or button sees them: the Enter that ends a code must press nothing.
  window.addEventListener("keydown", handleKeyDown, true);
  window.addEventListener("pointerdown", handlePointerDown, true);
  window.addEventListener("click", handleClick, true);
  return () => {
    window.removeEventListener("keydown", handleKeyDown, true);
    window.removeEventListener("pointerdown", handlePointerDown, true);
    window.removeEventListener("click", handleClick, true);
    startAnew();
  };
}

/** The keys are the till's again. */
function leaveField(dialog: Element | null) {
  if (dialog instanceof HTMLElement) dialog.focus();
  else if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}

let lastRefusal = 0;

/** The notice is about this dialog: it goes with it. */
function refuseCode(dialog: Element | null): void {
  scanBeep("error");
  dismissToast(lastRefusal);
  const refusal = showToast(
    "Aquí no se agregan productos: lo que leíste no entró a ningún ticket. Cierra esta ventana y vuelve a leerlo.",
    "ERROR",
    8000,
  );
  lastRefusal = refusal;
  dialog?.addEventListener("close", () => dismissToast(refusal), { once: true });
}

function placeOf(focused: Element | null, isInDialog: boolean, takesKeys: boolean): KeyPlace {
  if (isField(focused)) {
    if (!isInDialog || holdsNumber(focused)) return "field";
    return focused.type === "search" ? "search" : "text";
  }
  if (focused instanceof HTMLSelectElement) return "text";
  return takesKeys && !focused?.matches("button, a, input") ? "till" : "button";
}

type Field = HTMLInputElement | HTMLTextAreaElement;

const isField = (element: Element | null): element is Field =>
  element?.matches("input:not([type=radio], [type=checkbox]), textarea") === true;

/** An amount or a count, unlike a document's number. */
const holdsNumber = (field: Field): boolean =>
  field.inputMode === "decimal" || field.hasAttribute("data-count");

/** The way back to how things stand now, in the field and in what its text changes. */
function rememberAll(focused: Element | null, taker: KeyTaker | undefined): () => void {
  const putBack = taker?.remember?.();
  const field = isField(focused) ? focused : null;
  const { value = "", selectionStart = null, selectionEnd = null } = field ?? {};
  return () => {
    if (field) setFieldValue(field, value);
    // A number stays one that the next key replaces.
    if (selectionStart !== null) field?.setSelectionRange(selectionStart, selectionEnd);
    putBack?.();
  };
}

/** Writes into a field as if a person had typed it. */
function setFieldValue(field: Field, value: string): void {
  if (field.value === value) return;
  const kind = field instanceof HTMLTextAreaElement ? HTMLTextAreaElement : HTMLInputElement;
  // React overrides `value` on the element itself and would not notice a plain assignment.
  Object.getOwnPropertyDescriptor(kind.prototype, "value")?.set?.call(field, value);
  field.dispatchEvent(new Event("input", { bubbles: true }));
}
