import type { Soles } from "../money/cents";
import type { IsoTime, ProductId, TenantId, UserId } from "./ids";

/** Goods on their way from one store of a business to another. They left the first one's stock when they were sent. */
export interface StoreTransfer {
  readonly id: string;
  /** The main store of the business. */
  readonly tenantId: TenantId;
  /** "TRF-2026-0042"; two devices may give the same one. */
  readonly transferNumber: string;
  readonly originStoreId: TenantId;
  readonly originStoreName: string;
  readonly destinationStoreId: TenantId;
  readonly destinationStoreName: string;
  readonly items: readonly StoreTransferItem[];
  /** Units sent of all items together. */
  readonly totalItems: number;
  readonly originNotes?: string;
  readonly sentByUserId: UserId;
  readonly sentByUserName: string;
  readonly sentAt: IsoTime;
  readonly status: TransferStatus;
  readonly receivedByUserId?: UserId;
  readonly receivedByUserName?: string;
  readonly receivedAt?: IsoTime;
  /** Of who received it, or who cancelled it. */
  readonly destinationNotes?: string;
  readonly cancelledAt?: IsoTime;
}

/** DISCREPANCIA: something else arrived than what was sent. */
export type TransferStatus = "EN_TRANSITO" | "RECIBIDO" | "DISCREPANCIA" | "CANCELADO";

/** A product as the origin knew it when it sent it. */
export interface StoreTransferItem {
  /** Of the origin. The destination has the product under an id of its own. */
  readonly productId: ProductId;
  readonly productName: string;
  readonly barcode?: string;
  readonly category: string;
  readonly unit: string;
  readonly quantitySent: number;
  /** What was sent, until somebody counts what arrived. */
  readonly quantityReceived: number;
  /** The same in the unit of the store that received it, where that one counts it in another. */
  readonly quantityShelved?: number;
  /** That unit. */
  readonly shelvedUnit?: string;
  /** The product to which the store that received it added it. Earlier receptions don't say. */
  readonly shelvedProductId?: ProductId;
  readonly costPrice: Soles;
  /** Whoever received it took over this cost, instead of the one that the product had there. */
  readonly setsCost?: true;
  /** The largest packaging, when at least one whole package was sent. */
  readonly packagingName?: string;
  readonly unitsPerPackage?: number;
}
