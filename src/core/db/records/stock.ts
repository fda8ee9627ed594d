import type { Soles } from "../money/cents";
import type { IsoTime, ProductId, RawMaterialId, TenantId } from "./ids";

/** A change of stock that is no sale, purchase, transfer or production. */
export interface StockAdjustment {
  readonly id: string;
  readonly tenantId: TenantId;
  readonly itemType: "PRODUCT" | "RAW_MATERIAL";
  readonly itemId: ProductId | RawMaterialId;
  readonly itemName: string;
  /** Always positive, also for a shortage. */
  readonly quantity: number;
  readonly unit: string;
  readonly reason: string;
  readonly costImpact: Soles;
  readonly notes?: string;
  readonly authorizedBy: string;
  readonly createdAt: IsoTime;
}
