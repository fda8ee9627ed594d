import type { CustomerId, DeviceId, Id, IsoTime, ProductId, SaleId, TenantId, UserId } from "./ids";

export type OpenOrderId = Id<"OpenOrder">;
export type OrderLineId = Id<"OrderLine">;
export type DiningAreaId = Id<"DiningArea">;
export type DiningTableId = Id<"DiningTable">;
export type StationId = Id<"Station">;

interface SalonRecord {
  readonly id: string;
  readonly tenantId: TenantId;
  readonly storeId: TenantId;
  readonly updatedAt: IsoTime;
}

/** The running account of a table, or of a customer at the counter. */
export interface OpenOrder extends SalonRecord {
  readonly id: OpenOrderId;
  readonly type: OpenOrderType;
  /** Of a DINE_IN account. */
  readonly tableId?: DiningTableId;
  /** Who answers for it. */
  readonly waiterId: UserId;
  /** People leave: what they did keeps their names. */
  readonly waiterName?: string;
  readonly guests: number;
  readonly status: OpenOrderStatus;
  readonly openedAt: IsoTime;
  readonly openedByDeviceId: DeviceId;
  readonly customerId?: CustomerId;
  readonly note?: string;
  /** Starts at 1 every day. Never on a table's account. */
  readonly orderNumber?: number;
  readonly closedAt?: IsoTime;
  /** It was closed, and something on it is owed: another device still added to it, or its sale was voided. */
  readonly reopenedAt?: IsoTime;
  /** The account that took over what this one owed, and who joined them. */
  readonly mergedInto?: OpenOrderId;
  readonly mergedBy?: UserId;
  readonly mergedByName?: string;
}

export type OpenOrderType = "DINE_IN" | "COUNTER" | "TAKEAWAY" | "DELIVERY";
export type OpenOrderStatus = "OPEN" | "BILL_REQUESTED" | "CLOSED" | "VOID";

/** A dish on an account. It is never edited: a change voids it and adds another line. */
export interface OrderLine extends SalonRecord {
  readonly id: OrderLineId;
  readonly orderId: OpenOrderId;
  readonly productId: ProductId;
  /** As it was called when it was ordered: the product can be gone when the guests pay. */
  readonly productName?: string;
  readonly quantity: number;
  /** "kg", for what is sold by weight or another measure. */
  readonly measure?: string;
  /** Of one unit, or of one package. */
  readonly unitPriceCents: number;
  readonly modifiers: readonly LineModifier[];
  readonly note?: string;
  /** 0 to 3. */
  readonly course: number;
  readonly seat?: number;
  readonly stationId?: StationId;
  readonly noKitchen?: true;
  readonly packagingId?: string;
  readonly packagingName?: string;
  readonly unitsPerPackage?: number;
  readonly comboParts?: readonly ComboPart[];
  /** It was a dish when it was ordered, and is charged as one whatever became of the menu. */
  readonly isDish?: true;
  readonly kitchenStatus: KitchenStatus;
  readonly sentAt?: IsoTime;
  /** Whose it was when the kitchens were told: "Mesa 4". Guests change tables. */
  readonly sentLabel?: string;
  readonly createdBy: UserId;
  readonly deviceId: DeviceId;
  readonly createdAt: IsoTime;
  /** The line in whose place this one came. */
  readonly replacesLineId?: OrderLineId;
  /** How many that one was taken for. The backend counts on from it when another device was first. */
  readonly replacedQuantity?: number;
  /** The sale that charged it. */
  readonly saleId?: SaleId;
  /** Further sales that charged it on devices that were out of touch. */
  readonly extraSaleIds?: readonly SaleId[];
  /** Sales that charged it and were voided since. */
  readonly releasedSaleIds?: readonly SaleId[];
  readonly voidedAt?: IsoTime;
  readonly voidedBy?: UserId;
  readonly voidedByName?: string;
  readonly voidReason?: string;
  readonly voidAuthorizedBy?: UserId;
  readonly voidAuthorizedByName?: string;
}

export type KitchenStatus = "PENDING" | "SENT" | "PREPARING" | "READY" | "SERVED";

/** An option chosen for a dish, and what it adds to the price. */
export interface LineModifier {
  readonly name: string;
  readonly priceDeltaCents: number;
}

export interface ComboPart {
  readonly productId: ProductId;
  readonly name: string;
  /** In one combo. */
  readonly quantity: number;
  readonly measure?: string;
  readonly stationId?: StationId;
  readonly noKitchen?: true;
}

/** Something that happened to an account. */
export interface OrderEvent extends SalonRecord {
  readonly orderId: OpenOrderId;
  readonly kind: "BILL_PRINTED" | "MOVE_TABLE" | "MERGE" | "SEATING_CHANGE";
  readonly actorId: UserId;
  readonly payload: Readonly<Record<string, unknown>>;
  readonly at: IsoTime;
}

/** A kitchen, bar or grill: what prepares the products of its categories. */
export interface Station extends SalonRecord {
  readonly id: StationId;
  readonly name: string;
  readonly categories: readonly string[];
  /** "10.0.0.50:9100" */
  readonly printerTarget?: string;
  readonly backupStationId?: StationId;
  readonly active: boolean;
}

/** A question that goes with a dish: how it is cooked, which sauces. */
export interface ModifierGroup extends SalonRecord {
  readonly name: string;
  readonly options: readonly ModifierOption[];
  readonly min: number;
  readonly max: number;
  readonly categories: readonly string[];
  readonly productIds: readonly ProductId[];
  readonly active: boolean;
}

export interface ModifierOption extends LineModifier {
  readonly id: string;
}

/** What one kitchen has to prepare, or (VOID) to stop preparing. */
export interface KitchenTicket extends SalonRecord {
  readonly orderId: OpenOrderId;
  readonly stationId: StationId;
  readonly lineIds: readonly OrderLineId[];
  readonly label: string;
  readonly sentBy: UserId;
  /** Only this device prints it, unless it can't. */
  readonly deviceId: DeviceId;
  /** A phone without printers sent it: the tills of the store see to its paper. */
  readonly forTill?: true;
  /** The till that prints it, or tried to last. */
  readonly takenBy?: DeviceId;
  /** Since when it does. Absent once it failed. */
  readonly takenAt?: IsoTime;
  readonly sentAt: IsoTime;
  /** Starts at 1 every day. */
  readonly seq?: number;
  readonly kind?: "VOID";
  readonly printFailures: number;
  readonly lastPrintError?: string;
  readonly printedAt?: IsoTime;
  /** A kitchen display shows it. */
  readonly ackedAt?: IsoTime;
  /** What this kitchen has finished of dishes that others prepare, too. */
  readonly readyLineIds?: readonly OrderLineId[];
  /** Somebody took note of the void, or served what this kitchen had ready. */
  readonly dismissedAt?: IsoTime;
}

export interface DiningArea extends SalonRecord {
  readonly id: DiningAreaId;
  readonly name: string;
  readonly sortOrder: number;
  readonly active: boolean;
}

/** Where a piece stands on the floor plan, in units of the plan. */
export interface FloorPlace {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
  /** Degrees, in steps of 45. */
  readonly rotation: number;
}

export interface DiningTable extends SalonRecord, FloorPlace {
  readonly id: DiningTableId;
  readonly areaId: DiningAreaId;
  readonly label: string;
  readonly number: number;
  readonly shape: TableShape;
  readonly seats: number;
  readonly seatsBySide?: SeatsBySide;
  readonly needsCleaning: boolean;
  /** Shared by tables that were pushed together. */
  readonly joinGroupId?: string;
  readonly active: boolean;
}

export type TableShape = "ROUND" | "SQUARE" | "RECT" | "BAR" | "BENCH";

export interface SeatsBySide {
  readonly top: number;
  readonly bottom: number;
  readonly left: number;
  readonly right: number;
}

/** Walls, doors, plants: what the floor plan shows besides tables. */
export interface FloorDecor extends SalonRecord, FloorPlace {
  readonly areaId: DiningAreaId;
  readonly kind: DecorKind;
  readonly text?: string;
  readonly active?: boolean;
}

export type DecorKind =
  | "WALL"
  | "WINDOW"
  | "DOOR"
  | "COLUMN"
  | "STAIRS"
  | "BAR_COUNTER"
  | "CASHIER"
  | "KITCHEN"
  | "WC"
  | "TV"
  | "PLANT"
  | "TERRACE"
  | "ZONE"
  | "LABEL";

/** Whether a dish, or one size of it, can't be sold today. */
export interface SoldOutItem extends SalonRecord {
  /** A product's id, or "<productId>::<packagingId>" for one size. */
  readonly productId: string;
  readonly soldOut: boolean;
  readonly changedBy: UserId;
}
