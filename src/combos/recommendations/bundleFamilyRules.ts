// What kind of article something is, by its name, and which kinds go together in one pack.

export type BundleFamily =
  | "CLEANING_HYGIENE"
  | "BEVERAGES_ALCOHOL"
  | "BEVERAGES_HOT"
  | "BEVERAGES_COLD"
  | "FOOD_COLD_CUTS_DAIRY"
  | "FOOD_BAKERY"
  | "SNACKS_SWEET"
  | "SNACKS_SAVORY"
  | "FOOD_PASTRY"
  | "OTHER";

export interface NamedArticle {
  readonly name: string;
  readonly category: string;
}

/** A name as keywords are looked for in it: every word has a blank before it and behind it. */
export const wordsOf = (text: string): string =>
  ` ${text.toLowerCase().replace(/[^\p{L}\p{N}]+/gu, " ")} `;

/**
 * Finds in the result of `wordsOf` any of the keywords, which stand between commas. A keyword is a word or begins one:
 * "gaseosa" holds no "aseo". With `$` it is a whole word, and `…` stands for anything in between.
 */
export const anyKeyword = (keywords: string): RegExp =>
  new RegExp(
    ` (?:${keywords
      .split(", ")
      .map((keyword) => keyword.replace(/[.-]/g, " ").replace("$", " ").replace("…", ".* "))
      .join("|")})`,
  );

/** The first family with a keyword in the text wins. */
const families: readonly (readonly [BundleFamily, RegExp])[] = [
  [
    "CLEANING_HYGIENE",
    anyKeyword(
      "jabon, jabón, shampoo, detergente, lejia, lejía, lavavajill, limpieza, higien, desodorant, dentifrico, crema dental, papel higienic, suavizante, aseo",
    ),
  ],
  [
    "BEVERAGES_ALCOHOL",
    anyKeyword("cerveza, vino, pisco, whisky, ron, vodka, licor, six pack cervez"),
  ],
  [
    "BEVERAGES_HOT",
    anyKeyword(
      "cafe, café, capuccino, espresso, infusion, infusión, te$, té$, manzanilla, anis$, anís$, chocolate calient",
    ),
  ],
  [
    "BEVERAGES_COLD",
    anyKeyword(
      "gaseosa, coca, inka, inca, fanta, sprite, agua$, jugo, rehidratante, powerade, gatorade, cifrut, nectar, néctar, bebida",
    ),
  ],
  [
    "FOOD_COLD_CUTS_DAIRY",
    anyKeyword(
      "jamon, jamón, queso, mantequilla, mermelada, leche, yogur, yogurt, salchicha, hot dog, chorizo, mortadela, tocino",
    ),
  ],
  [
    "FOOD_BAKERY",
    anyKeyword(
      "pan$, frances, francés, ciabatta, baguette, pan de yema, pan coliza, chabata, pan pita, pan integral",
    ),
  ],
  [
    "SNACKS_SWEET",
    anyKeyword(
      "galleta, casino, morochas, oreo, chocolate, sublime, triangulo, triángulo, caramelo, chupetin, gomitas",
    ),
  ],
  [
    "SNACKS_SAVORY", // a biscuit that is called a snack is sweet: it was found above
    anyKeyword(
      "papas, lays, chifles, piqueo, doritos, mani$, maní$, tortee, cheetos, canchita, nachos, snack",
    ),
  ],
  [
    "FOOD_PASTRY",
    anyKeyword(
      "torta, pastel, queque, keke, empanada, sandwich, sándwich, milhojas, pie$, croissant, alfajor, bocadito, muffin",
    ),
  ],
];

export const classifyBundleCategory = (name: string, category: string | undefined): BundleFamily =>
  familyOf(wordsOf(`${name} ${category ?? ""}`));

const familyOf = (words: string): BundleFamily =>
  families.find(([, keywords]) => keywords.test(words))?.[0] ?? "OTHER";

/** All that decides with what an article goes. Articles of one kind share the object. */
export interface BundleKind {
  readonly family: BundleFamily;
  readonly isAlcohol: boolean;
  readonly isSweet: boolean;
  readonly isBread: boolean;
}

const alcohol = anyKeyword("cerveza, vino, pisco, whisky, ron, vodka, licor");
const sweet = anyKeyword(
  "galleta, casino, morochas, oreo, chocolate, sublime, dulce, caramelo, torta, queque",
);
const bread = anyKeyword("pan$, frances, francés, ciabatta, baguette, yema, coliza");

const kinds = new Map<string, BundleKind>();

export function bundleKindOf({ name, category }: NamedArticle): BundleKind {
  const words = wordsOf(name);
  const kind: BundleKind = {
    family: classifyBundleCategory(name, category),
    isAlcohol: alcohol.test(words),
    isSweet: sweet.test(words),
    isBread: bread.test(words),
  };
  const key = Object.values(kind).join();
  const known = kinds.get(key) ?? kind;
  kinds.set(key, known);
  return known;
}

export const areBundleCompatible = (a: NamedArticle, b: NamedArticle): boolean =>
  areKindsCompatible(bundleKindOf(a), bundleKindOf(b));

export function areKindsCompatible(a: BundleKind, b: BundleKind): boolean {
  const meet = (one: keyof BundleKind, other: keyof BundleKind) =>
    (a[one] && b[other]) || (a[other] && b[one]);
  if (meet("isAlcohol", "isSweet") || meet("isAlcohol", "isBread") || meet("isBread", "isSweet")) {
    return false;
  }
  for (const [family, partners] of choosyFamilies) {
    if (a.family === family) return partners.includes(b.family);
    if (b.family === family) return partners.includes(a.family);
  }
  return true;
}

/** These go only with the families named here, and the first of them decides. All others go with each other. */
const choosyFamilies: readonly (readonly [BundleFamily, readonly BundleFamily[]])[] = [
  ["CLEANING_HYGIENE", ["CLEANING_HYGIENE"]],
  ["BEVERAGES_ALCOHOL", ["SNACKS_SAVORY", "FOOD_COLD_CUTS_DAIRY"]],
  ["FOOD_BAKERY", ["FOOD_COLD_CUTS_DAIRY", "BEVERAGES_HOT", "BEVERAGES_COLD"]],
  ["SNACKS_SWEET", ["BEVERAGES_HOT", "BEVERAGES_COLD", "FOOD_PASTRY"]],
];
