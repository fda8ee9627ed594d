import type { Soles } from "../money/cents";
import type { IsoTime, ProductId, RawMaterialId, SupplierId, TenantId, UserId } from "./ids";
import type { ServiceOrderId } from "./serviceOrder";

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
  /** A count found more than the books said. */
  readonly isSurplus?: boolean;
  /** The repair that used it without charging it, at the moment when it was handed over. */
  readonly serviceOrderId?: ServiceOrderId;
  readonly createdAt: IsoTime;
}

/** Packs that were made before they are sold, or taken apart again. */
export interface PackMove {
  readonly id: string;
  readonly tenantId: TenantId;
  readonly productId: ProductId;
  readonly productName: string;
  /** Below zero for those that were taken apart. */
  readonly quantity: number;
  /** By product, the pack itself included: what came in is positive. */
  readonly movedUnits: Readonly<Record<ProductId, number>>;
  /** What was in one of the packs that were made cost so much. Absent where nobody knew. */
  readonly unitCost?: Soles;
  readonly createdBy: UserId;
  readonly createdAt: IsoTime;
}

/** A finished count of a store's shelves. */
export interface PhysicalInventorySession {
  readonly id: string;
  /** The main store of the business. */
  readonly tenantId: TenantId;
  readonly storeId: TenantId;
  readonly storeName: string;
  /** "INV-2026-0003". */
  readonly sessionNumber: string;
  readonly conductedByUserId: UserId;
  readonly conductedByUserName: string;
  /** Who was signed in, where somebody else is named as the auditor. */
  readonly signedInUserName?: string;
  readonly items: readonly PhysicalInventoryItem[];
  readonly totalDiscrepancyUnits: number;
  readonly totalDiscrepancyCost: Soles;
  readonly status: "FINALIZADO";
  /** Absent: everything was counted. */
  readonly scope?: CountScope;
  readonly notes?: string;
  readonly createdAt: IsoTime;
  readonly completedAt: IsoTime;
}

export interface PhysicalInventoryItem {
  readonly productId: ProductId;
  readonly productName: string;
  readonly category: string;
  readonly unit: string;
  readonly systemStock: number;
  readonly physicalCount: number;
  /** Counted minus what the books said. */
  readonly difference: number;
  readonly costPrice: Soles;
  readonly discrepancyCost: Soles;
  readonly reason?: string;
  /** In the scope, but nobody looked: the count is what the books said. */
  readonly isUncounted?: boolean;
}

export type CountScope =
  | { readonly kind: "ALL" }
  | { readonly kind: "BRAND"; readonly brand: string }
  | { readonly kind: "SUPPLIER"; readonly supplierId: SupplierId; readonly supplierName: string };
