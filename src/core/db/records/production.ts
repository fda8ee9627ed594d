import type { Soles } from "../money/cents";
import type { IsoTime, ProductId, RawMaterialId, TenantId, UserId } from "./ids";

/** What one batch of a product takes. */
export interface Recipe {
  readonly id: string;
  readonly tenantId: TenantId;
  readonly productId: ProductId;
  readonly productName: string;
  readonly yieldQuantity: number;
  readonly yieldUnit: string;
  readonly instructions?: string;
  readonly ingredients: readonly RecipeIngredient[];
  readonly estimatedUnitCost: Soles;
  readonly createdAt: IsoTime;
  readonly updatedAt: IsoTime;
}

export interface RecipeIngredient {
  readonly id: string;
  readonly recipeId: string;
  readonly rawMaterialId: RawMaterialId;
  readonly rawMaterialName: string;
  readonly unitOfMeasure: string;
  readonly quantityRequired: number;
  readonly costImpact: Soles;
}

/** Batches that were made. */
export interface ProductionRun {
  readonly id: string;
  readonly tenantId: TenantId;
  readonly recipeId: string;
  readonly recipeName: string;
  readonly productId: ProductId;
  readonly productName: string;
  readonly batchesProduced: number;
  readonly unitsProduced: number;
  readonly totalProductionCost: Soles;
  readonly unitCost: Soles;
  readonly producedByUserId: UserId;
  readonly producedByName: string;
  readonly notes?: string;
  readonly producedAt: IsoTime;
}
