/** The field's text after an edit; an edit that no quantity begins with changes nothing. */
export function editQuantityText(current: string, edited: string): string {
  const text = edited.replace(",", ".");
  return /^\d{0,3}(\.\d{0,3})?$/.test(text) ? text : current;
}

/** The text after a key of the keypad. */
export const pressQuantityKey = (current: string, key: string): string =>
  editQuantityText(current, current === "" && key === "." ? "0." : current + key);
