/** An id that says what it names: a plain text passes for any, but a sale's id never for a shift's. */
export type Id<Kind extends string> = string & { readonly __names?: Kind };

export type TenantId = Id<"Tenant">;
export type UserId = Id<"User">;
export type ProductId = Id<"Product">;
export type RawMaterialId = Id<"RawMaterial">;
export type SupplierId = Id<"Supplier">;
export type CustomerId = Id<"Customer">;
export type SaleId = Id<"Sale">;
export type SaleItemId = Id<"SaleItem">;
export type ShiftId = Id<"CashShift">;
export type ApprovalRequestId = Id<"ApprovalRequest">;
export type DeviceId = Id<"Device">;

/** A moment as ISO 8601 text in UTC. */
export type IsoTime = string;

/** What every record of a store has. */
export interface StoreRecord {
  readonly id: string;
  readonly tenantId: TenantId;
}
