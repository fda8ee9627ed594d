import { costInput, costPlaces } from "#catalog/unitCostRules";
import { parseNumberInput } from "#core/db/money/numbers";
import { commaQuantityError, hasCommaThousands } from "#core/db/money/soles";
import type { RawMaterial } from "#core/db/records/product";
import type { RawMaterialPayload } from "#stock/itemEditRules";
import { quantityLimitError } from "../itemLimitRules";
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
  cost: costInput(material.costPerUnit),
  minimum: String(material.minStockAlert),
  stock: String(material.currentStock),
  packageType: material.packageUnit ?? noPackage,
  packageContent: material.packageSize ? String(material.packageSize) : "",
});

export type MaterialDraftErrors = Partial<Record<keyof MaterialDraft, string>>;

/** What has to be put right before it can be saved, by field. `opened` is the form of a stored one when it was opened. */
export function materialDraftErrors(
  draft: MaterialDraft,
  opened: MaterialDraft | null,
): MaterialDraftErrors {
  const { unit, cost, packageType, packageContent } = draft;
  const hasContent = packageType !== noPackage && packageContent.trim() !== "";
  const quantityError = (field: "minimum" | "stock" | "packageContent") =>
    draft[field] !== opened?.[field] &&
    (commaQuantityError(draft[field], unit) ??
      quantityLimitError(parseNumberInput(draft[field]), unit));
  const isCost = parseNumberInput(cost) >= 0 || hasCommaThousands(cost);
  const stored = opened ? parseNumberInput(opened.cost) : undefined;

  const checks: readonly (readonly [keyof MaterialDraft, string | undefined | false])[] = [
    ["name", !draft.name.trim() && "El nombre del insumo es obligatorio."],
    [
      "cost",
      isCost
        ? amountError(cost, { unit, places: costPlaces(parseNumberInput(cost)), stored })
        : "El costo unitario debe ser mayor o igual a cero.",
    ],
    [
      "minimum",
      numberOr0(draft.minimum) >= 0
        ? quantityError("minimum")
        : "La alerta de stock minimo no puede ser negativa.",
    ],
    // What stands in the records can be below zero: only stock operations change it.
    [
      "stock",
      !opened &&
        (numberOr0(draft.stock) >= 0 ? quantityError("stock") : "El stock no puede ser negativo."),
    ],
    [
      "packageContent",
      hasContent &&
        (parseNumberInput(packageContent) >= 0.01
          ? quantityError("packageContent")
          : "El contenido debe ser 0.01 o más."),
    ],
  ];
  return Object.fromEntries(checks.filter(([, message]) => message));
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
