/**
 * A text as search boxes compare it: "cafe" finds "Café", and two spaces in a row are one, as on the screen. Both what is
 * typed and what is looked through become one.
 */
export function searchText(text: string | null | undefined): string {
  if (!text) return "";
  if (/^[ -~]*$/.test(text) && !text.includes("  ")) return text.trim().toLowerCase();
  const known = folded.get(text);
  if (known !== undefined) return known;
  const plain = fold(text);
  if (folded.size >= mostFolded) folded.clear();
  folded.set(text, plain);
  return plain;
}

const fold = (text: string): string =>
  text
    .normalize("NFD")
    .replace(/[\u0300-\u036f]/g, "")
    .replace(/\s+/g, " ")
    .trim()
    .toLowerCase();

// The same thousands of names are looked through at every letter that somebody types.
const folded = new Map<string, string>();
const mostFolded = 20_000;
