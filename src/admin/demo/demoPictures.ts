import type { Product } from "#core/db/records/product";

/** Lines on a field of 48 by 48, by a word of the names that they stand for. The first that fits counts. */
export type Drawings = readonly (readonly [word: string, lines: string])[];

/** Gives products a drawing as their photo: unless told otherwise, those of a bakery. */
export const withDemoPictures = (
  products: readonly Product[],
  drawings: Drawings = bakeryDrawings,
): Product[] =>
  products.map((product) => {
    const drawing = drawings.find(([word]) => product.name.includes(word));
    return drawing ? { ...product, imageUrl: pictureOf(drawing[1]) } : product;
  });

/** Lines on a square ground, that of the frames which show it. A picture has its colours in it. */
const pictureOf = (lines: string): string =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="400" height="400" viewBox="-30 -30 108 108"><path fill="#f3f4ef" d="M-30-30h108v108H-30z"/><path fill="none" stroke="#4c5a52" stroke-width="2" stroke-linecap="round" stroke-linejoin="round" d="${lines}"/></svg>`,
  )}`;

const cakeSlice =
  "M6 22 30 10c8 1 12 5 12 12v16H6Z M6 22h36 M6 30h36 M15 12a3 3 0 1 0 6 0 3 3 0 1 0-6 0";
const croissant =
  "M5 32C6 18 14 10 24 10s18 8 19 22c-3 3-8 2-9-2-1-5-4-8-10-8s-9 3-10 8c-1 4-6 5-9 2Z M18 11l2 12 M30 11l-2 12 M9 19l7 7 M39 19l-7 7";
const loaf =
  "M6 30c-3-12 8-18 18-18s21 6 18 18c-1 5-6 6-18 6S7 35 6 30Z M15 18l4 8 M24 16l4 8 M33 18l3 7";

const bakeryDrawings: Drawings = [
  [
    "Baguette",
    "M8 40c-5-5-2-10 2-14L26 10c4-4 9-7 14-2s2 10-2 14L22 38c-4 4-9 7-14 2Z M16 23l6 5 M23 16l6 5 M30 10l6 5",
  ],
  ["Croissant", croissant],
  ["Cachito", croissant],
  ["(porción)", cakeSlice],
  [
    "Torta",
    "M8 22h32v16H8Z M4 38h40 M8 28c4 4 7 4 10.7 0 3.5 4 7 4 10.6 0 3.7 4 7 4 10.7 0 M24 22v-8 M24 9v-1",
  ],
  [
    "Empanada",
    "M5 33C5 20 13 12 24 12s19 8 19 21Z M12 33v-4 M18 33v-4 M24 33v-4 M30 33v-4 M36 33v-4",
  ],
  [
    "Triple",
    "M6 17 24 8l18 9Z M6 24c3 4 6 4 9 0 3 4 6 4 9 0 3 4 6 4 9 0 3 4 6 4 9 0 M8 32h32v7H8Z",
  ],
  [
    "Café",
    "M9 18h24v12c0 5-3 8-8 8h-8c-5 0-8-3-8-8Z M33 21h3c6 0 6 10 0 10h-3 M16 12V9 M21 12V9 M26 12V9",
  ],
  ["Jugo", "M13 14h22l-3 26H16Z M14 22h20 M26 14l3-9h5"],
  [
    "Agua",
    "M20 6h8v6c0 3 5 5 5 10v17c0 2-1 3-3 3H18c-2 0-3-1-3-3V22c0-5 5-7 5-10Z M15 25h18 M15 34h18",
  ],
  [
    "Bizcocho",
    "M9 24a15 15 0 1 0 30 0 15 15 0 1 0-30 0 M18 20v.1 M27 17v.1 M31 25v.1 M23 27v.1 M17 30v.1 M28 33v.1",
  ],
  ["Pan", loaf],
];
