import type { Product } from "#core/db/records/product";

/** Two letters that stand in for the photo of a product: "Leche Gloria Azul" gives LG. */
export function productInitials(name: string): string {
  const words = name.trim().split(/\s+/).filter(Boolean);
  const [firstWord, secondWord] = words;
  if (!firstWord) return "PR";

  const first = firstWord.charAt(0).toUpperCase();
  const title = name.toUpperCase();
  const brand = knownBrands.find((known) => title.includes(known) && known.charAt(0) !== first);
  if (brand) return first + brand.charAt(0);

  const [a, b] = words.filter((word) => !fillWords.has(word.toLowerCase()));
  if (a && b) return (a.charAt(0) + b.charAt(0)).toUpperCase();
  return (secondWord ? first + secondWord.charAt(0) : firstWord.slice(0, 2)).toUpperCase();
}

const fillWords: ReadonlySet<string> = new Set(
  "de del en el la los las un una sin con para por al y o".split(" "),
);

const knownBrands: readonly string[] = [
  "GLORIA",
  "MARGARITA",
  "DORITOS",
  "SAPOLIO",
  "SAN JORGE",
  "INCA KOLA",
  "COCA COLA",
  "PRIMOR",
  "COSTENO",
  "COSTEÑO",
  "BOLIVAR",
  "SUBLIME",
  "PRINCESA",
  "FIELD",
  "DONOFRIO",
  "D'ONOFRIO",
  "WINTERS",
  "ALICORP",
  "MOLITALIA",
  "FANNY",
  "COMPAS",
  "CIELO",
  "SAN LUIS",
];

const badgeTones = ["blue", "warning", "success", "purple", "indigo"] as const;
export type BadgeTone = (typeof badgeTones)[number];

/** The colour behind the initials. A product keeps its own, others of its kind mostly share it. */
export function categoryBadgeTone({
  category,
  name,
}: Pick<Product, "category" | "name">): BadgeTone {
  if (name.toUpperCase().includes("DORITOS")) return "success";
  const title = category.toUpperCase();
  const known = tonesByCategory.find(([words]) => words.some((word) => title.includes(word)));
  return known?.[1] ?? badgeTones[Math.abs(nameHash(name)) % badgeTones.length] ?? "blue";
}

const tonesByCategory: readonly (readonly [words: readonly string[], tone: BadgeTone])[] = [
  [["LÁCTEO", "LACTEO", "BEBIDA"], "blue"],
  [["SNACK", "GOLOSINA", "PAN"], "warning"],
  [["LIMPIEZA"], "purple"],
  [["ABARROTE", "DESAYUNO"], "success"],
];

function nameHash(name: string): number {
  let hash = 0;
  for (let index = 0; index < name.length; index++) {
    hash = name.charCodeAt(index) + ((hash << 5) - hash);
  }
  return hash;
}
