import type { CustomerId, DeviceId, Id, IsoTime, ProductId, SaleId, TenantId, UserId } from "./ids";

export type ServiceOrderId = Id<"ServiceOrder">;
export type ServiceLineId = Id<"ServiceOrderLine">;

interface WorkshopRecord {
  readonly id: string;
  readonly tenantId: TenantId;
  readonly storeId: TenantId;
  readonly updatedAt: IsoTime;
}

/** A device that a customer left for repair. */
export interface ServiceOrder extends WorkshopRecord {
  readonly id: ServiceOrderId;
  /** "OS03-000042", or "OS3F9A-000042" of a device that is no register. */
  readonly number: string;
  readonly customerId: CustomerId;
  readonly customerName: string;
  readonly customerPhone: string;
  readonly device: ServiceDevice;
  /** The code that unlocks the device, sealed. Gone once the order is closed. */
  readonly unlock?: SealedUnlock;
  readonly accessories: readonly ServiceAccessory[];
  readonly accessoriesNote?: string;
  readonly intakeChecks: readonly string[];
  readonly intakeNote?: string;
  readonly reportedFault: string;
  readonly diagnosis?: string;
  readonly status: ServiceStatus;
  readonly technicianName: string;
  readonly receivedBy: UserId;
  readonly receivedAt: IsoTime;
  /** A day, or a moment. */
  readonly promisedAt?: string;
  readonly urgent: boolean;
  /** Absent: no warranty. */
  readonly warrantyDays?: number;
  /** The delivered order whose warranty this one uses. */
  readonly originOrderId?: ServiceOrderId;
  readonly notes?: string;
  readonly statusAt: IsoTime;
  readonly detailsAt: IsoTime;
  readonly unlockAt: IsoTime;
  readonly deviceId: DeviceId;
  readonly readyAt?: IsoTime;
  readonly closedAt?: IsoTime;
  readonly deliveredAt?: IsoTime;
  /** All that was to pay had been voided. */
  readonly deliveredUnpaid?: true;
  /** The last day of warranty in Lima. */
  readonly warrantyUntil?: string;
  readonly cancelReason?: string;
}

export interface ServiceDevice {
  readonly type: ServiceDeviceType;
  readonly brand?: string;
  readonly model?: string;
  readonly color?: string;
  readonly imei?: string;
}

export type ServiceDeviceType =
  "CELULAR" | "TABLET" | "LAPTOP" | "COMPUTADORA" | "CONSOLA" | "RELOJ" | "OTRO";

export type ServiceAccessory = "CARGADOR" | "FUNDA" | "CHIP" | "MEMORIA" | "OTRO";

export type ServiceStatus =
  | "RECIBIDO"
  | "EN_DIAGNOSTICO"
  | "EN_REPARACION"
  | "ESPERANDO_APROBACION"
  | "ESPERANDO_REPUESTO"
  | "LISTO"
  | "NO_REPARADO"
  | "ENTREGADO"
  | "CANCELADO"
  | "ABANDONADO";

export interface SealedUnlock {
  readonly v: 1;
  readonly keyId: string;
  readonly iv: string;
  readonly data: string;
}

/** Labour, a part, or anything else that a repair costs. It is never edited: a change voids it and adds another line. */
export interface ServiceOrderLine extends WorkshopRecord {
  readonly id: ServiceLineId;
  readonly orderId: ServiceOrderId;
  readonly kind: ServiceLineKind;
  readonly productId?: ProductId;
  readonly description: string;
  readonly quantity: number;
  readonly unitPriceCents: number;
  readonly unitCostCents: number;
  readonly discountCents?: number;
  /** Quoted, approved by the customer, or voided. */
  readonly status: "PRESUPUESTADA" | "APROBADA" | "ANULADA";
  readonly createdBy: UserId;
  readonly deviceId: DeviceId;
  readonly createdAt: IsoTime;
  /** Of a part that was bought outside. */
  readonly partPurchase?: PartPurchase;
  readonly replacesLineId?: ServiceLineId;
  /** What the customer approved of the line that this one replaced. */
  readonly approvedFloorCents?: number;
  readonly saleId?: SaleId;
  /** Further sales that charged it on devices that were out of touch. */
  readonly extraSaleIds?: readonly SaleId[];
  /** Cancelled sales that had charged it. */
  readonly releasedSaleIds?: readonly SaleId[];
  readonly voidedAt?: IsoTime;
  readonly voidedBy?: UserId;
  readonly voidReason?: string;
  /** Voided for good. A correction never writes it, so that it outlives one that another device makes meanwhile. */
  readonly takenOff?: true;
}

export type ServiceLineKind = "LABOR" | "PART" | "OUTSIDE_PART" | "CUSTOMER_PART" | "PRODUCT";

export interface PartPurchase {
  readonly paidWith: PartPaidWith;
  /** Absent while the part isn't bought. */
  readonly amountCents?: number;
  readonly paidAt?: IsoTime;
  readonly paidBy?: UserId;
  readonly cashMovementId?: string;
  readonly refund?: PartRefund;
}

export type PartPaidWith = "CASH_DRAWER" | "DIGITAL" | "OWN_MONEY" | "PENDING";

export interface PartRefund {
  /** The money came back into the drawer. */
  readonly recovered: boolean;
  readonly at: IsoTime;
  readonly by: UserId;
  readonly cashMovementId?: string;
}

/** Something that happened to an order. Events are only added. */
export interface ServiceOrderEvent extends WorkshopRecord {
  readonly orderId: ServiceOrderId;
  readonly kind: ServiceEventKind;
  readonly actorId: UserId;
  readonly payload: Readonly<Record<string, unknown>>;
  readonly at: IsoTime;
}

export type ServiceEventKind =
  | "CREATED"
  | "EDIT"
  | "STATUS"
  | "LINE"
  | "CHARGE"
  | "DEPOSIT"
  | "WARRANTY"
  | "PHOTO"
  | "PART_PAYMENT"
  | "UNLOCK_VIEW"
  | "PRINT"
  | "WHATSAPP";
