import { multiplyRounded } from "#core/db/money/numbers";
import type { RawMaterial } from "#core/db/records/product";

export interface RawMaterialPackageGuess {
  readonly isPackaged: boolean;
  /** "Quintal", "Saco", "Caja" or "Unidad" */
  readonly packageUnit: string;
  /** Base units in one. */
  readonly packageSize: number;
  readonly baseUnit: string;
}

type PackedMaterial = Pick<RawMaterial, "name" | "unitOfMeasure" | "packageUnit" | "packageSize">;

const sackKg = 50;

/** How a raw material comes: as somebody wrote down, else as its name says ("Harina saco 50kg"). */
export function rawMaterialPackageInfo(
  material: PackedMaterial | undefined,
): RawMaterialPackageGuess {
  const loose = { isPackaged: false, packageUnit: "Unidad", packageSize: 1 };
  if (!material) return { ...loose, baseUnit: "KG" };

  const { name, unitOfMeasure: baseUnit } = material;
  const text = name.toLowerCase();
  const packed = (packageUnit: string, packageSize: number) => ({
    isPackaged: true,
    packageUnit,
    packageSize,
    baseUnit,
  });
  const { packageUnit, packageSize } = material;
  if (packageUnit && packageSize) return packed(packageUnit, packageSize);

  const ofKilos = (packageUnit: string, kilos: number) =>
    packed(packageUnit, baseUnit === "GR" ? multiplyRounded(kilos, 1000, 4) : kilos);

  if (text.includes("quintal")) return ofKilos("Quintal", sackKg);
  const kilos = kilosIn(text);
  if (text.includes("saco") || kilos !== undefined) return ofKilos("Saco", kilos ?? sackKg);
  if (text.includes("caja")) {
    return packed("Caja", Number(/caja\s*(?:de\s*)?(\d+)/.exec(text)?.[1] ?? 1));
  }
  if (baseUnit === "UNIDAD") return packed("Unidad", 1);
  return { ...loose, baseUnit };
}

function kilosIn(text: string): number | undefined {
  const amount =
    /saco\s*(?:de\s*)?(\d+(?:[.,]\d+)?)\s*kg/.exec(text) ?? /(\d+(?:[.,]\d+)?)\s*kg/.exec(text);
  return amount?.[1] ? Number(amount[1].replace(",", ".")) : undefined;
}

/** "Sacos", "Quintales" */
export const packageUnitPlural = (packageUnit: string): string =>
  packageUnit + (/[aeiou]$/.test(packageUnit) ? "s" : "es");
