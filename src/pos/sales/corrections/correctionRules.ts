import type { Authorization, Authorizer } from "#access/approvals/approvalRules";
import type { CashShift } from "#core/db/records/cashShift";
import type { SaleId, UserId } from "#core/db/records/ids";
import type { PaymentMethod } from "#core/db/records/sale";
import type { User } from "#core/db/records/user";

/** What taking a sale back and correcting its payment have in common. */
export interface CancelSaleRequest {
  readonly saleId: SaleId;
  readonly reason: string;
  readonly authorization?: Authorization | undefined;
  /** The one in which somebody works here; null when an approved request is carried out. */
  readonly currentShift: CashShift | null;
  readonly currentUser: User | null;
}

export interface ChangePaymentRequest extends CancelSaleRequest {
  readonly newMethod: PaymentMethod;
}

/** With the one who said yes; nobody where the store leaves it free. */
export type Authorized<Request> = Request & { readonly authorizer: Authorizer | null };

/** Who goes down as the one who did it. */
export function resolveCashier({ currentShift, currentUser }: CancelSaleRequest): {
  id: UserId;
  name: string;
} {
  const id = currentShift?.cashierId || currentUser?.id;
  if (!id) throw new Error("No se pudo identificar al cajero que realiza la operacion");
  return { id, name: currentShift?.cashierName || currentUser?.name || "Cajero" };
}

/** As records and events keep the yes. */
export const authorizerFields = ({ authorizer }: Authorized<unknown>) =>
  authorizer ? { authorizedByUserId: authorizer.id, authorizedByName: authorizer.name } : {};
