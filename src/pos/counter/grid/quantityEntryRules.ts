/** The field's text after an edit; an edit that no quantity begins with changes nothing. */
export function editQuantityText(current: string, edited: string): string {
  const text = edited.replace(",", ".");
  return /^\d{0,3}(\.\d{0,3})?$/.test(text) ? text : current;
}

/** The text after a digit, "." or "Backspace". */
export function pressQuantityKey(current: string, key: string): string {
  if (key === "Backspace") return current.slice(0, -1);
  return editQuantityText(current, current === "" && key === "." ? "0." : current + key);
}
