import { formatFixed, parseNumberInput } from "#core/db/money/numbers";
import type { RawMaterial } from "#core/db/records/product";
import type { RawMaterialPayload } from "#stock/itemEditRules";
import { amountError } from "../typedAmountRules";

export const materialCategories: readonly string[] = [
  "Harinas",
  "Lacteos",
  "Huevos / Aves",
  "Levaduras",
  "Endulzantes",
  "Grasas",
  "Secos",
  "Esencias / Especias",
  "Otros",
];

export const materialUnits: Readonly<Record<RawMaterial["unitOfMeasure"], string>> = {
  KG: "KG (Kilogramos)",
  GR: "GR (Gramos)",
  LT: "LT (Litros)",
  ML: "ML (Mililitros)",
  UNIDAD: "UNIDAD (Unidades)",
};

export const noPackage = "Ninguno";
export const packageTypes: readonly string[] = [
  noPackage,
  "Saco",
  "Quintal",
  "Caja",
  "Bolsa",
  "Bidon",
  "Lata",
];

/** As typed. */
export interface MaterialDraft {
  readonly name: string;
  readonly category: string;
  readonly unit: RawMaterial["unitOfMeasure"];
  readonly cost: string;
  readonly minimum: string;
  /** Asked only of a new one. */
  readonly stock: string;
  readonly packageType: string;
  readonly packageContent: string;
}

export const newMaterialDraft: MaterialDraft = {
  name: "",
  category: "Harinas",
  unit: "KG",
  cost: "",
  minimum: "10",
  stock: "0",
  packageType: noPackage,
  packageContent: "",
};

export const materialDraft = (material: RawMaterial): MaterialDraft => ({
  name: material.name,
  category: material.category,
  unit: material.unitOfMeasure,
  cost: formatFixed(material.costPerUnit, 2),
  minimum: String(material.minStockAlert),
  stock: String(material.currentStock),
  packageType: material.packageUnit ?? noPackage,
  packageContent: material.packageSize ? String(material.packageSize) : "",
});

export type MaterialDraftErrors = Partial<Record<keyof MaterialDraft, string>>;

/** What has to be put right before it can be saved, by field. */
export function materialDraftErrors(draft: MaterialDraft, isNew: boolean): MaterialDraftErrors {
  const { packageType, packageContent } = draft;
  const hasContent = packageType !== noPackage && packageContent.trim() !== "";
  const errors: MaterialDraftErrors = {};
  if (!draft.name.trim()) errors.name = "El nombre del insumo es obligatorio.";
  const costError = amountError(draft.cost);
  if (!(parseNumberInput(draft.cost) >= 0)) {
    errors.cost = "El costo unitario debe ser mayor o igual a cero.";
  } else if (costError) errors.cost = costError;
  if (!(numberOr0(draft.minimum) >= 0)) {
    errors.minimum = "La alerta de stock minimo no puede ser negativa.";
  }
  // What stands in the records can be below zero: only stock operations change it.
  if (isNew && !(numberOr0(draft.stock) >= 0)) errors.stock = "El stock no puede ser negativo.";
  if (hasContent && !(parseNumberInput(packageContent) >= 0.01)) {
    errors.packageContent = "El contenido debe ser 0.01 o más.";
  }
  return errors;
}

export function materialPayload(draft: MaterialDraft): RawMaterialPayload {
  const isPacked = draft.packageType !== noPackage;
  const content = parseNumberInput(draft.packageContent);
  return {
    name: draft.name.trim(),
    category: draft.category.trim(),
    unitOfMeasure: draft.unit,
    currentStock: numberOr0(draft.stock),
    minStockAlert: numberOr0(draft.minimum),
    costPerUnit: parseNumberInput(draft.cost),
    packageUnit: isPacked ? draft.packageType : undefined,
    packageSize: isPacked && content > 0 ? content : undefined,
  };
}

/** An empty field is 0, anything else that is no number isn't. */
const numberOr0 = (text: string): number => parseNumberInput(text.trim() || "0");
