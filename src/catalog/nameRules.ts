import { searchText } from "#core/searchText";

/** Two names with the same key are the same product, brand or category, however they were typed. */
export const nameKey = searchText;

export const isSameName = (a: string | undefined, b: string | undefined): boolean =>
  nameKey(a) === nameKey(b);

/** The name as typed, without the blanks that typing leaves behind. */
export const cleanName = (name: string | null | undefined): string =>
  (name ?? "").trim().replace(/\s+/g, " ");

const spanish = new Intl.Collator("es");

/** The order of the Spanish alphabet. */
export const compareTexts: (a: string, b: string) => number = spanish.compare;

export const compareByName = (a: { readonly name: string }, b: { readonly name: string }): number =>
  compareTexts(a.name, b.name);

/** The spelling that a list already has for this name, else the name itself, cleaned. */
export function listedSpelling(
  name: string,
  listed: readonly string[],
  keyOf: (name: string) => string,
): string {
  const key = keyOf(name);
  return (key && listed.find((other) => keyOf(other) === key)) || cleanName(name);
}

/** The same name as a list writes it, when that isn't how it was typed. */
export function otherSpelling(
  name: string,
  listed: readonly string[],
  keyOf: (name: string) => string,
): string | undefined {
  const key = keyOf(name);
  if (!key) return undefined;
  return listed.find((other) => keyOf(other) === key && other !== name.trim());
}

/** The spelling that is in use for a name. One that isn't listed yet joins the list for those after it. */
export function spellingsIn(
  names: readonly string[],
  canonical: (name: string, listed: readonly string[]) => string,
): (name: string) => string {
  const listed = [...names];
  const found = new Map<string, string>();
  return (name) => {
    let spelling = found.get(name);
    if (spelling === undefined) {
      spelling = canonical(name, listed);
      found.set(name, spelling);
      if (!listed.includes(spelling)) listed.push(spelling);
    }
    return spelling;
  };
}
