/*
 * Turns a store's type of business into one line of Spanish for the model's instruction: the
 * trade's label, examples of combos and, where no food is sold, a ban on proposing any. The table
 * `trades` feeds both the line and `isFoodBusiness`, so examples and ban come from one entry.
 */
import { businessTypes } from "#admin/stores/businessTypeRules";
import type { BusinessType } from "#core/db/records/tenant";

interface Trade {
  /** Without accents, as the model gets them. */
  readonly comboExamples: string;
  readonly sellsFood: boolean;
}

/**
 * The `Record` type demands an entry for each `BusinessType`, so a new type doesn't compile until
 * its examples and `sellsFood` are given.
 */
const trades: Readonly<Record<BusinessType, Trade>> = {
  PANADERIA: {
    comboExamples: "Pan + Mantequilla; Cafe + Torta; Pan + Jamon + Queso",
    sellsFood: true,
  },
  BODEGA: {
    comboExamples: "Gaseosa + Piqueo; Cerveza + Mani; Pan + Jamon + Queso",
    sellsFood: true,
  },
  FERRETERIA: {
    comboExamples:
      "Pintura + Brocha o Rodillo; Silicona + Pistola de silicona; Tornillos + Tarugos + Broca; Tubo PVC + Pegamento PVC",
    sellsFood: false,
  },
  CAFETERIA: {
    comboExamples: "Cafe + Croissant; Capuccino + Torta; Jugo + Sandwich",
    sellsFood: true,
  },
  RESTAURANTE: {
    comboExamples: "Menu + Bebida; Plato de fondo + Postre; Entrada + Refresco",
    sellsFood: true,
  },
  FARMACIA: {
    comboExamples:
      "Alcohol + Algodon; Gasa + Esparadrapo; Panales + Toallitas humedas; Cepillo dental + Pasta dental",
    sellsFood: false,
  },
  LIBRERIA: {
    comboExamples:
      "Cuaderno + Lapicero; Lapiz + Borrador + Tajador; Papel bond + Folder; Colores + Goma",
    sellsFood: false,
  },
  TECNOLOGIA: {
    comboExamples: "Celular + Case + Mica; Laptop + Mouse; Cargador + Cable USB; Impresora + Tinta",
    sellsFood: false,
  },
  MECANICA: {
    comboExamples:
      "Aceite de motor + Filtro de aceite; Pastillas de freno + Liquido de frenos; Refrigerante + Agua destilada; Bujias + Filtro de aire",
    sellsFood: false,
  },
  GENERAL: {
    comboExamples:
      "Camara de seguridad + Memoria microSD; Grabador DVR + Disco duro vigilancia; Productos que el cliente usa juntos",
    sellsFood: true,
  },
};

/** A store that never said what it is may sell food, too. */
export const isFoodBusiness = (type: BusinessType | undefined): boolean =>
  !type || trades[type]?.sellsFood === true;

/** Tells the assistant's model what kind of business it advises, so that its proposals fit the trade. */
export function businessProfileLine(type: BusinessType | undefined): string {
  const label = businessTypes.find(({ code }) => code === type)?.label ?? "Comercio general";
  // Two fallbacks: a missing type becomes "GENERAL", and a code that the table doesn't know gets
  // the examples of `GENERAL`. The ban still differs: for the unknown code `isFoodBusiness` is
  // false, so `noFood` is added to those general examples.
  const { comboExamples } = trades[type ?? "GENERAL"] ?? trades.GENERAL;
  const line = `Giro del negocio: ${label}. Ejemplos validos de combos para este giro: ${comboExamples}.`;
  return isFoodBusiness(type) ? line : `${line} ${noFood}`;
}

const noFood =
  "Este negocio NO vende comida ni bebida: nunca sugieras alimentos, bebidas, desayunos, piqueos ni ocasiones de consumo.";
