import type { Cents } from "../money/cents";
import type { IsoTime, SupplierId, TenantId } from "./ids";

/** Whom the business buys from. All its stores share one directory. */
export interface Supplier {
  readonly id: SupplierId;
  /** The main store of the business. */
  readonly tenantId: TenantId;
  /** Razón social. */
  readonly legalName: string;
  readonly tradeName?: string;
  /** 11 digits. */
  readonly ruc?: string;
  readonly contactName?: string;
  /** 9 digits. */
  readonly whatsapp?: string;
  readonly email?: string;
  readonly address?: string;
  /** How long a delivery takes, and how often something is ordered. */
  readonly leadTimeDays?: number;
  readonly orderEveryDays?: number;
  /** 1 is Monday, 7 Sunday. */
  readonly visitDays?: readonly number[];
  readonly minimumOrderCents?: Cents;
  /** Absent: paid at once. */
  readonly creditDays?: number;
  readonly notes?: string;
  /** `legalName` as names are compared. */
  readonly normalizedName: string;
  /** Suppliers are never deleted: receipts and products name them. */
  readonly active: boolean;
  readonly createdAt: IsoTime;
  readonly updatedAt: IsoTime;
}
