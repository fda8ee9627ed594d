// Suppliers write "ARZ EXTRA 5K" where the store says "Arroz extra 5 kg". Learned names are kept in the form that
// `normalizeInvoiceText` gives: it must never change.

const unitSynonyms = wordsFor({
  kg: "kg kgs kilo kilos kilogramo kilogramos",
  g: "gr grs gramo gramos",
  l: "lt lts ltr litro litros",
  ml: "ml mls",
  und: "und unid unids unidad unidades uni unds",
  cj: "cj cjs cja caja cajas",
  pqt: "pqt pq paq pqte paquete paquetes",
  bot: "bot botella botellas",
  saco: "sco saco sacos",
  qq: "qq quintal quintales",
  pulg: "pulg pulgada pulgadas",
  mm: "mm",
  cm: "cm",
  m: "mt mts metro metros",
});

/** After a number a single letter is a unit. */
const unitLettersAfterNumber = wordsFor({ kg: "k", g: "g", l: "l", m: "m", und: "un" });

const productAbbreviations = wordsFor({
  arroz: "arz",
  aceite: "ac act",
  gaseosa: "gas",
  detergente: "det",
  lejia: "lej",
});

/** Which word stands for each of its spellings. */
function wordsFor(spellings: Readonly<Record<string, string>>): ReadonlyMap<string, string> {
  return new Map(
    Object.entries(spellings).flatMap(([word, all]) =>
      all.split(" ").map((spelling) => [spelling, word] as const),
    ),
  );
}

export const normalizeInvoiceText = (text: string): string => invoiceTokens(text).join(" ");

export function invoiceTokens(text: string): string[] {
  const tokens = text
    .normalize("NFD")
    .replace(/[\u0300-\u036f]/g, "")
    .toLowerCase()
    .replace(/(\d)\s*(?:"|''|pulg\.?)/g, "$1 pulg ")
    .replace(/(?<=\d),(?=\d)/g, ".")
    .replace(/[^a-z0-9./]+/g, " ")
    .replace(/(?<!\d)[./]|[./](?!\d)/g, " ")
    .replace(/(?<=\d)(?=[a-z])|(?<=[a-z])(?=\d)/g, " ")
    .split(" ")
    .filter(Boolean);
  return tokens.map((token, place) => {
    const afterNumber = isNumber(tokens[place - 1]) && unitLettersAfterNumber.get(token);
    return afterNumber || (unitSynonyms.get(token) ?? productAbbreviations.get(token) ?? token);
  });
}

export const isNumber = (token = ""): boolean => /^\d+([./]\d+)?$/.test(token);

const matchStopWords = new Set(
  "de del la el los las x y con para en por sin a al pack und cj pqt bot saco qq pulg kg g l ml m cm mm".split(
    " ",
  ),
);

/** The words that tell products apart, each once. */
export const significantWords = (tokens: readonly string[]): string[] => [
  ...new Set(
    tokens.filter((token) => token.length >= 2 && !isNumber(token) && !matchStopWords.has(token)),
  ),
];

/** Measures with their base units: 1 kg and 1000 g are the same size. */
const metricUnits: Readonly<Record<string, readonly [family: string, baseUnits: bigint]>> = {
  kg: ["mass", 1000n],
  g: ["mass", 1n],
  l: ["volume", 1000n],
  ml: ["volume", 1n],
  m: ["length", 1000n],
  cm: ["length", 10n],
  mm: ["length", 1n],
};

export const isMetricUnit = (token = ""): boolean => Object.hasOwn(metricUnits, token);

/** What sizes a text names, such as "mass:1000000" for a kilo. */
export function sizeKeys(tokens: readonly string[]): string[] {
  return tokens.flatMap((token, place) => {
    const number = tokens[place - 1];
    if (!number || !isNumber(number)) return [];
    if (token === "pulg") return [`pulg:${number}`];
    const [family, baseUnits] = (isMetricUnit(token) && metricUnits[token]) || [];
    const amount = family && baseUnits && !number.includes("/") && inThousandths(number, baseUnits);
    return amount ? [`${family}:${amount}`] : [];
  });
}

function inThousandths(number: string, baseUnits: bigint): bigint {
  const [whole = "", fraction = ""] = number.split(".");
  return (BigInt(whole + fraction) * baseUnits * 1000n) / 10n ** BigInt(fraction.length);
}

/** 1: they share a size. -1: they name different ones of the same kind. 0: nothing is known. */
export function compareSizes(a: readonly string[], b: readonly string[]): -1 | 0 | 1 {
  if (a.some((key) => b.includes(key))) return 1;
  const familyOf = (key: string) => key.slice(0, key.indexOf(":"));
  return a.some((key) => b.some((other) => familyOf(other) === familyOf(key))) ? -1 : 0;
}
