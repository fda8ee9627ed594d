import { invoiceTokens } from "./invoiceTextRules";

/** What the unit on a supplier's line counts. */
export type PrintedUnit =
  | { readonly kind: "MEASURE"; readonly unit: MeasureUnit }
  | { readonly kind: "NUMBER"; readonly unit: NumberUnit }
  | { readonly kind: "PACK"; readonly unit: PackUnit }
  /** A unit; and what isn't printed, or what nobody knows: many print "NIU" for whatever they sell. */
  | { readonly kind: "PIECE" };

export type MeasureUnit = "KG" | "GR" | "LT" | "ML" | "MTR";
type NumberUnit = "DOCENA" | "CIENTO" | "MILLAR";
export type PackUnit = "BOX" | "PQTE" | "BOLSA" | "SACO" | "QUINTAL" | "BOTELLA" | "LATA";

// By their first word, in the form that `invoiceTokens` gives. Besides what people write there are the codes of
// electronic documents, such as KGM, BX or DZN.

const measures: Readonly<Record<MeasureUnit, string>> = {
  KG: "kg kgm kgr",
  GR: "g grm",
  LT: "l",
  ML: "ml mlt",
  MTR: "m mtr",
};

const numbers: Readonly<Record<NumberUnit, string>> = {
  DOCENA: "doc dzn dz docena docenas",
  CIENTO: "cen cto ciento cientos",
  MILLAR: "mil mll millar millares",
};

const packs: Readonly<Record<PackUnit, string>> = {
  BOX: "cj bx box ct carton cartones",
  PQTE: "pqt pk pack packs be fardo fardos",
  BOLSA: "bolsa bolsas bls bg",
  SACO: "saco sa",
  QUINTAL: "qq",
  BOTELLA: "bot bo",
  LATA: "lata latas ca",
};

const unitsByWord = new Map<string, PrintedUnit>([
  ...wordsOf(measures, (unit) => ({ kind: "MEASURE", unit })),
  ...wordsOf(numbers, (unit) => ({ kind: "NUMBER", unit })),
  ...wordsOf(packs, (unit) => ({ kind: "PACK", unit })),
]);

function wordsOf<Unit extends string>(
  spellings: Readonly<Record<Unit, string>>,
  printed: (unit: Unit) => PrintedUnit,
): [word: string, unit: PrintedUnit][] {
  return (Object.keys(spellings) as Unit[]).flatMap((unit) =>
    spellings[unit].split(" ").map((word): [string, PrintedUnit] => [word, printed(unit)]),
  );
}

export function printedUnit(text: string): PrintedUnit {
  const [word = ""] = invoiceTokens(text);
  return unitsByWord.get(word) ?? { kind: "PIECE" };
}

/** Whether a packaging of the shop is called like the printed one. */
export const isPackNamed = (name: string, pack: PackUnit): boolean =>
  invoiceTokens(name).some((word) => {
    const unit = unitsByWord.get(word);
    return unit?.kind === "PACK" && unit.unit === pack;
  });
