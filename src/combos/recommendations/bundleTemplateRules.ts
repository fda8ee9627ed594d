/*
 * Decides which sets of articles a store could be offered as a pack, by its kind of business.
 * Comma-separated keyword texts are turned into patterns by anyKeyword once, while the module
 * loads, and bundleTemplatesFor then picks from the two finished tables. Food templates are one
 * flat list for food businesses; kits are grouped by trade. The order of entries in both tables is
 * the order of the proposals, so moving an entry changes what a store sees first. The helpers
 * template and kit are constants that the tables call while loading, so they have to stay above
 * them.
 */
import { isFoodBusiness } from "#assistant/businessProfileRules";
import type { BusinessType } from "#core/db/records/tenant";
import { anyKeyword } from "./bundleFamilyRules";

/** What a pack is for. */
export type BundleOccasion =
  "SOBRESTOCK" | "FUTBOL_PARTIDOS" | "FIN_DE_SEMANA" | "DESAYUNO_LONCHE" | "KIT_DE_USO";

/** Articles that belong together: one of each set of keywords. */
export interface BundleTemplate {
  /** Begins the name of the pack. */
  readonly namePrefix: string;
  /**
   * Kits carry KIT_DE_USO and the food templates one of three others. No template below has
   * SOBRESTOCK; a pack of that occasion takes its texts from occasionTexts in bundleTextRules.
   */
  readonly occasion: BundleOccasion;
  /**
   * Tells whether a product fits the first place of the pack.
   */
  readonly first: RegExp;
  /**
   * The sets may overlap: familiar stands in both sets of Familiar Fin de Semana. Don't assume
   * that a product fitting one place can't fit the other.
   */
  readonly second: RegExp;
  /**
   * Undefined for a pack of two sets. The key is then still present, because template writes it in
   * any case; naming undefined in the type permits that under exactOptionalPropertyTypes too.
   */
  readonly third?: RegExp | undefined;
  /** Shown under the name. */
  readonly reason: string;
}

/** What a business of this kind could sell together, in the order in which it is proposed. */
export function bundleTemplatesFor(type: BusinessType | undefined): readonly BundleTemplate[] {
  // A store of no known or of a general kind gets the kits of all trades, 5 + 3 + 3 + 4 + 3 = 18,
  // in the order of the keys in kits. A trade without kits gets an empty list instead of
  // undefined, so the spread below works.
  const ofTrade = !type || type === "GENERAL" ? Object.values(kits).flat() : (kits[type] ?? []);
  // Food comes before kits. For a FERRETERIA the result is the very array held in kits, not a
  // copy, so callers must leave it unchanged, as the readonly type demands.
  return isFoodBusiness(type) ? [...foodTemplates, ...ofTrade] : ofTrade;
}

/**
 * The tuple type makes the compiler refuse fewer than two or more than three sets. The third is
 * tested before anyKeyword is called, as a pair has no text to hand over.
 */
const template = (
  namePrefix: string,
  occasion: BundleOccasion,
  [first, second, third]: readonly [string, string, string?],
  reason: string,
): BundleTemplate => ({
  namePrefix,
  occasion,
  first: anyKeyword(first),
  second: anyKeyword(second),
  third: third === undefined ? undefined : anyKeyword(third),
  reason,
});

/**
 * Fixes the occasion, so that an entry in the trade table can't be filed under a food occasion by
 * mistake.
 */
const kit = (
  namePrefix: string,
  keywords: readonly [string, string, string?],
  reason: string,
): BundleTemplate => template(namePrefix, "KIT_DE_USO", keywords, reason);

/**
 * Position matters where products fit several entries. Gaseosa and Papas Lays fit Duo Estadio and,
 * further down, Familiar Fin de Semana; the tests expect a single pack from them, named Duo
 * Estadio. Many words are listed with and without their accent, as limon and limón: nothing here
 * evens out spellings, so a new word needs both.
 */
const foodTemplates: readonly BundleTemplate[] = [
  template(
    "Trio Parrandero / Trago",
    "FUTBOL_PARTIDOS",
    [
      "ron, pisco, whisky, vodka, licor",
      "coca, inka, inca, ginger, evervess, gaseosa",
      "hielo, limon, limón",
    ],
    "Trío clásico de trago largo (ej. Cuba Libre o Chilcano) listo para preparar.",
  ),
  template(
    "Pack Futbolero",
    "FUTBOL_PARTIDOS",
    [
      "cerveza, pilsen, cristal, cusqueña, corona, heineken, six pack",
      "papas, lays, piqueo, chifles, doritos, cheetos, mani, maní, snax, nachos",
    ],
    "Maridaje clásico para transmisiones deportivas y partidos.",
  ),
  template(
    "Duo Estadio",
    "FUTBOL_PARTIDOS",
    [
      "gaseosa, coca, inka, inca, fanta, sprite, pepsi",
      "papas, lays, piqueo, chifles, doritos, empanada, sandwich",
    ],
    "Bebida refrescante y piqueo salado para el encuentro.",
  ),
  template(
    "Trío Sanguchero Criollo",
    "DESAYUNO_LONCHE",
    [
      "pan$, frances, francés, ciabatta",
      "jamon, jamón, salchicha, hot dog, mortadela",
      "queso, mantequilla, cafe, café",
    ],
    "Trío completo de panadería para un desayuno o lonche contundente.",
  ),
  template(
    "Desayuno Tradicional",
    "DESAYUNO_LONCHE",
    ["pan$, frances, francés, ciabatta, baguette", "mantequilla, margarina, mermelada"],
    "Combinación esencial de panadería para inicio de jornada.",
  ),
  template(
    "Cafe con Pan Caliente",
    "DESAYUNO_LONCHE",
    [
      "pan$, frances, francés, ciabatta, croissant",
      "cafe, café, capuccino, espresso, infusion, te$, té$",
    ],
    "Desayuno tradicional con café caliente recién preparado.",
  ),
  template(
    "Familiar Fin de Semana",
    "FIN_DE_SEMANA",
    ["1.5l, 2l, 3l, familiar, gaseosa", "papas, piqueo, familiar, chifles, grande"],
    "Formato familiar para compartir en casa sábados y domingos.",
  ),
  template(
    "Merienda Dulce",
    "FIN_DE_SEMANA",
    ["cafe, café, infusion, te$, té$", "torta, queque, keke, pastel, pie$, alfajor, milhojas"],
    "Postre artesanal con infusión o café para la tarde familiar.",
  ),
];

/**
 * Partial, because a kind of business may have no kits of its own; bundleTemplatesFor covers that
 * case. A new trade added here also shows up in stores of a general or unknown kind, at the place
 * where its key stands.
 */
const kits: Readonly<Partial<Record<BusinessType, readonly BundleTemplate[]>>> = {
  FERRETERIA: [
    kit(
      "Kit de Pintado",
      [
        "pintura, esmalte, latex, látex, barniz",
        "brocha, rodillo, pincel",
        "thinner, lija, bandeja",
      ],
      "Todo lo necesario para pintar en una sola compra.",
    ),
    kit(
      "Kit de Sellado",
      ["silicona, sellador", "pistola"],
      "Sellador con su pistola de aplicacion.",
    ),
    kit(
      "Kit de Fijacion",
      ["tornillo, perno", "tarugo, taco, anclaje", "broca"],
      "Tornillos con tarugos y broca para fijar en pared.",
    ),
    kit(
      "Kit Gasfitero",
      ["tubo, codo, tee$, union, unión", "pegamento pvc, cemento pvc, teflon, teflón"],
      "Tuberia con su pegamento o cinta para una instalacion completa.",
    ),
    kit(
      "Kit Electrico",
      ["cable, foco, interruptor, tomacorriente", "cinta aislante, socket, caja"],
      "Material electrico con sus accesorios de instalacion.",
    ),
  ],
  FARMACIA: [
    kit(
      "Kit de Curacion",
      ["alcohol, agua oxigenada, yodo", "algodon, algodón, gasa", "esparadrapo, curita, venda"],
      "Botiquin basico de curacion.",
    ),
    kit(
      "Kit Bebe",
      ["pañal, panal", "toallita, crema"],
      "Panales con toallitas o crema para el cambio.",
    ),
    kit(
      "Kit Higiene Bucal",
      ["cepillo dental", "pasta dental, crema dental, enjuague, hilo dental"],
      "Cuidado bucal completo.",
    ),
  ],
  LIBRERIA: [
    kit(
      "Kit Escolar",
      ["cuaderno", "lapicero, lápiz, lapiz", "borrador, tajador, regla"],
      "Utiles basicos para el colegio.",
    ),
    kit(
      "Kit de Dibujo",
      ["colores, crayola, plumon, plumón", "block, cartulina, papel"],
      "Colores con papel para dibujar.",
    ),
    kit(
      "Kit de Oficina",
      ["papel bond, hojas", "folder, archivador, grapa, engrapador"],
      "Papel con su material de archivo.",
    ),
  ],
  TECNOLOGIA: [
    kit(
      "Kit Celular",
      [
        "celular, smartphone, iphone, samsung galaxy",
        "case, funda, carcasa",
        "mica, protector, vidrio templado",
      ],
      "Equipo con su proteccion desde el primer dia.",
    ),
    kit("Kit Carga", ["cargador", "cable"], "Cargador con cable compatible."),
    kit(
      "Kit Laptop",
      ["laptop, notebook", "mouse, mochila, cooler"],
      "Laptop con sus accesorios de uso diario.",
    ),
    kit(
      "Kit Impresion",
      ["impresora", "tinta, cartucho, toner, tóner"],
      "Impresora con su repuesto de tinta.",
    ),
  ],
  MECANICA: [
    kit(
      "Kit Cambio de Aceite",
      [
        "aceite…motor, aceite sintetico, aceite semisintetico, aceite mineral, 5w-30, 10w-40, 20w-50",
        "filtro de aceite",
        "filtro de aire",
      ],
      "Aceite con sus filtros para mantenimiento preventivo.",
    ),
    kit(
      "Kit de Frenos",
      [
        "pastillas de freno, zapatas de freno",
        "liquido de frenos, líquido de frenos, limpiador de frenos",
      ],
      "Pastillas o zapatas con liquido de frenos para el cambio completo.",
    ),
    kit(
      "Kit de Afinamiento",
      ["bujia, bujía", "limpiador de inyectores, limpiador cuerpo"],
      "Bujias y limpieza de inyeccion en un solo servicio.",
    ),
  ],
};
