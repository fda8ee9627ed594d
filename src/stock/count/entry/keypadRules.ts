export const eraseKey = "Borrar";

const keypadMaxLength = 12;

/** The text after a press of ".", a digit or the erase key. */
export function nextKeypadText(text: string, key: string, decimals: number): string {
  if (key === eraseKey) return text.slice(0, -1);
  const [, fraction] = text.split(".");
  if (key === ".") {
    if (decimals === 0 || fraction !== undefined) return text;
    return text === "" ? "0." : `${text}.`;
  }
  if (text.length >= keypadMaxLength || fraction?.length === decimals) return text;
  return text === "0" ? key : text + key;
}
