/*
 * Holds line drawings as SVG path data, each under a word from the name of a dish or drink, for
 * withDemoPictures to use on the menu. Outlines that several entries need are constants, and some
 * are built from others by adding more strokes to the string.
 */
import type { Drawings } from "../demoPictures";

/**
 * Both rice and stew begin with this, so a change here shows in Arroz, Lomo, Ají and Seco.
 */
const dome = "M4 34h40 M9 34c0-10 7-17 15-17s15 7 15 17 M8 39h32";
const rice = `${dome} M18 26v.1 M24 22v.1 M30 26v.1 M21 30v.1 M27 30v.1`;
/**
 * Two curls above the dome: y grows downwards, the dome's top is at 17, and the curls go from 12
 * up to 6.
 */
const stew = `${dome} M17 12c0-3 3-3 3-6 M28 12c0-3 3-3 3-6`;
/**
 * The rim lies at y 22. What Ceviche and Tallarines put into the bowl starts at that height and
 * has to move with it.
 */
const bowl = "M6 22h36c0 10-7 17-14 17h-8C13 39 6 32 6 22Z";
/**
 * The ring inside takes two half circles of radius 4, from x 24 to 32 and back. An SVG arc that
 * ends where it began draws nothing, so one arc can't make a circle.
 */
const steak =
  "M8 27c0-9 8-15 18-15 9 0 15 5 15 11 0 5-4 6-7 8-4 3-6 8-14 8-7 0-12-5-12-12Z M24 21a4 4 0 1 0 8 0 4 4 0 1 0-8 0";
const cocktail = "M10 12h28L24 27Z M24 27v12 M16 40h16 M15 17h18 M31 12l6-7";
/**
 * The two lines across run from x 15 to 33, the full width of the body.
 */
const bottle =
  "M20 6h8v6c0 3 5 5 5 10v17c0 2-1 3-3 3H18c-2 0-3-1-3-3V22c0-5 5-7 5-10Z M15 25h18 M15 34h18";
const longNeck =
  "M21 5h6v12c0 3 4 4 4 8v15c0 2-1 3-3 3h-8c-2 0-3-1-3-3V25c0-4 4-5 4-8Z M17 28h14v8H17";

/** What the restaurant's dishes and drinks look like. */
export const restaurantDrawings: Drawings = [
  ["Menú", "M14 8v10c0 5 8 5 8 0V8 M18 8v32 M34 40V8c-6 2-7 10-6 18h6"],
  ["Causa", "M12 14h24v24H12Z M12 22h24 M12 30h24 M21 14c0-6 6-6 6 0 M8 42h32"],
  [
    "Papa",
    "M7 28c0-9 6-15 12-15s8 4 13 5c6 1 9 5 9 10 0 6-5 9-17 9S7 34 7 28Z M16 22v.1 M25 27v.1 M33 25v.1",
  ],
  [
    "Choritos",
    "M8 31c0-11 8-19 16-19s16 8 16 19c-6 5-26 5-32 0Z M24 12v22 M15 16l5 18 M33 16l-5 18",
  ],
  ["Tequeños", "M8 15l24-6 2 6-24 6Z M9 26l27-3 1 6-27 3Z M11 38l27-1v6l-27 1Z"],
  ["Ceviche", `${bowl} M11 22l4-7 8 2v5 M23 19l5-6 8 4-1 5`],
  ["Chupe", `${bowl} M16 16c0-3 3-3 3-6 M24 16c0-3 3-3 3-6 M32 16c0-3 3-3 3-6`],
  ["Jalea", "M6 24c6-9 18-11 27-3l9-7v20l-9-7c-9 8-21 6-27-3Z M15 22v.1"],
  ["Anticuchos", "M5 43 43 5 M13 27l8 8 7-7-8-8Z M23 17l8 8 7-7-8-8Z"],
  [
    "Pollo",
    "M30 8c7 0 11 6 10 13-1 8-9 11-16 11l-7 7c1 3-2 5-4 3-2 2-5 0-4-3-3-1-1-4 2-4l7-7c-1-8 4-20 12-20Z",
  ],
  ["Churrasco", steak],
  ["Picaña", steak],
  ["Chuleta", steak],
  ["Tallarines", `${bowl} M11 22c0-9 9-9 9 0 M20 22c0-9 9-9 9 0 M29 22c0-9 8-9 8 0`],
  ["Arroz", rice],
  ["Lomo", stew],
  ["Ají", stew],
  ["Seco", stew],
  ["Suspiro", "M14 14h20l-4 15H18Z M24 29v8 M16 38h16 M15 14c0-6 6-4 9-8 3 4 9 2 9 8"],
  ["Crema", "M14 16h20l5 18H9Z M14 16c0-4 20-4 20 0-3 6-6 7-8 1-2 9-6 9-8 1-1 4-3 3-4-2 M5 38h38"],
  [
    "Picarones",
    "M6 19a10 10 0 1 0 20 0 10 10 0 1 0-20 0 M13 19a3 3 0 1 0 6 0 3 3 0 1 0-6 0 M26 24a10 10 0 1 1-4 6 M29 32a3 3 0 1 0 6 0 3 3 0 1 0-6 0",
  ],
  ["Chicha", "M12 10h20l2 30H14Z M33 16c9 0 9 14 1 14 M13 19h20"],
  ["Limonada", "M13 14h22l-3 26H16Z M14 22h20 M26 14l3-9h5"],
  ["sour", cocktail],
  ["Cerveza", longNeck],
  ["Agua", bottle],
  ["Gaseosa", bottle],
];
