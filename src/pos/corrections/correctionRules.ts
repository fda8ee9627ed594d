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
  /** The one that is open on this register. */
  readonly currentShift: CashShift | null;
  readonly currentUser: User | null;
}

export interface ChangePaymentRequest extends CancelSaleRequest {
  readonly newMethod: PaymentMethod;
}

/** With the one who said yes; nobody where the store leaves it free. */
export type Authorized<Request> = Request & { readonly authorizer: Authorizer | null };

/** Who goes down as the one who did it. */
export function resolveCashier(request: CancelSaleRequest): { id: UserId; name: string } {
  const { currentShift, currentUser, authorization } = request;
  // By the time a request is answered, the register can be in another cashier's hands.
  const shift = authorization?.kind === "APPROVED" ? null : currentShift;
  const id = shift?.cashierId || currentUser?.id;
  if (!id) throw new Error("No se pudo identificar al cajero que realiza la operacion");
  return { id, name: shift?.cashierName || currentUser?.name || "Cajero" };
}

/** As records and events keep the yes. */
export const authorizerFields = ({ authorizer }: Authorized<unknown>) =>
  authorizer ? { authorizedByUserId: authorizer.id, authorizedByName: authorizer.name } : {};
