import type { KeyboardEvent } from "react";

export const focusableSelector = [
  "button:not(:disabled)",
  "[href]",
  "input:not(:disabled)",
  "select:not(:disabled)",
  "textarea:not(:disabled)",
  "[tabindex]",
]
  .map((selector) => `${selector}:not([tabindex="-1"])`)
  .join(", ");

/** What the Tab key reaches inside the element, in order. */
export function tabStops(container: HTMLElement): HTMLElement[] {
  return [...container.querySelectorAll<HTMLElement>(focusableSelector)].filter(isTabStop);
}

/** Sends the focus round inside the container when Tab would leave it. */
export function keepFocusInside(container: HTMLElement, event: KeyboardEvent) {
  const stops = tabStops(container);
  const first = stops[0];
  const last = stops.at(-1);
  const focused = document.activeElement;
  if (!first || !last) {
    event.preventDefault();
  } else if (event.shiftKey && (focused === first || focused === container)) {
    event.preventDefault();
    last.focus();
  } else if (!event.shiftKey && focused === last) {
    event.preventDefault();
    first.focus();
  }
}

function isTabStop(element: HTMLElement): boolean {
  return element.getClientRects().length > 0 && !isRadioPassedOver(element);
}

/** Of a group of radio buttons Tab reaches only the checked one. */
function isRadioPassedOver(element: HTMLElement): boolean {
  if (!(element instanceof HTMLInputElement) || element.type !== "radio" || element.checked) {
    return false;
  }
  const group = document.getElementsByName(element.name);
  return [...group].some((radio) => radio instanceof HTMLInputElement && radio.checked);
}
