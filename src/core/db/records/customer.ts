import type { Soles } from "../money/cents";
import type { CustomerId, IsoTime, ShiftId, TenantId, UserId } from "./ids";

export interface Customer {
  readonly id: CustomerId;
  readonly tenantId: TenantId;
  readonly name: string;
  readonly customerType: "RETAIL" | "WHOLESALE";
  readonly phone?: string;
  readonly documentNumber?: string;
  /** 0: every sale on credit needs an approval. */
  readonly creditLimit: Soles;
  /** What the customer owes. Worked out from sales and payments; saving the form keeps it. */
  readonly currentBalance: Soles;
  readonly notes?: string;
  readonly createdAt: IsoTime;
  readonly updatedAt: IsoTime;
  /** Debt from before the records that explain it. */
  readonly creditOpeningBalance?: Soles;
  readonly creditOpeningAt?: IsoTime;
}

export interface CustomerPayment {
  readonly id: string;
  readonly tenantId: TenantId;
  readonly customerId: CustomerId;
  readonly customerName: string;
  /** Below zero: the store gave it back. */
  readonly amount: Soles;
  readonly paymentMethod: "CASH" | "YAPE" | "CARD";
  readonly shiftId: ShiftId | null;
  readonly cashierId: UserId;
  readonly cashierName: string;
  readonly notes?: string;
  readonly createdAt: IsoTime;
  readonly serviceOrderId?: string;
  /** The payment that this one takes back whole. */
  readonly voidsPaymentId?: string;
  /** Who let the store give it back. */
  readonly authorizedBy?: string;
}
