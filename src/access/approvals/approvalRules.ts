import type { ApprovalRequest } from "#core/db/records/approvalRequest";
import type { ApprovalRequestId, IsoTime, TenantId, UserId } from "#core/db/records/ids";
import type { ApprovalPolicy, GuardedAction, Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";

/** What a screen offers for a protected action: the 4 digits, or a request that was approved. */
export type Authorization =
  | { readonly kind: "CODE"; readonly code: string }
  | { readonly kind: "APPROVED"; readonly requestId: ApprovalRequestId };

/** Whether all 4 digits are there. */
export const isApprovalCode = (code: string): boolean => /^\d{4}$/.test(code);

/** Who said yes. */
export interface Authorizer {
  readonly id: UserId;
  /** As records keep it: it tells when only a code was typed (`isByCode`). */
  readonly name: string;
  /** The code that was typed, for `consumeApproval`. */
  readonly voidCode?: VoidCodeUse;
}

export interface VoidCodeUse {
  /** The store that holds the secret. */
  readonly storeId: TenantId;
  /** When the secret was made: a new one brings new codes, also within the same minutes. */
  readonly issuedAt: IsoTime | undefined;
  readonly step: number;
}

/** The name of whose code was typed, as records keep it. The backend reads these words too: `is_by_code` in rights.sql. */
export const authorizedByCode = (issuerName: string | undefined): string =>
  issuerName ? `${issuerName} (por código)` : "Codigo de anulacion";

/** Was only a code typed? Then nobody but the till itself says so. */
export const isByCode = (authorizerName: string): boolean =>
  authorizerName.endsWith(" (por código)") || authorizerName === "Codigo de anulacion";

export type Actor = Pick<User, "id" | "name" | "role">;

export const defaultApprovalPolicy: Readonly<Record<GuardedAction, ApprovalPolicy>> = {
  CANCEL_SALE: "APPROVAL",
  CHANGE_PAYMENT: "FREE",
  CASH_WITHDRAWAL: "APPROVAL",
  OPENING_MISMATCH: "APPROVAL",
};

export const actionPolicy = (
  store: Pick<Tenant, "cashierPermissions"> | undefined,
  action: GuardedAction,
): ApprovalPolicy => store?.cashierPermissions?.[action] ?? defaultApprovalPolicy[action];

/** How long a yes can be used. */
export const approvalValidityMs = 3_600_000;

/** The operation that is about to run, with the values that the approved request must name too. */
export interface GuardedOperation {
  readonly tenantId: Tenant["id"];
  readonly action: GuardedAction;
  readonly actor: Actor | null | undefined;
  readonly expected: Readonly<Record<string, unknown>>;
}

/** The administrator behind an approved request, if it really allows this operation. */
export function approverOf(
  request: ApprovalRequest | undefined,
  operation: GuardedOperation,
  now: number,
): Authorizer {
  const { tenantId, action, actor, expected } = operation;
  if (
    request?.status !== "APPROVED" ||
    request.tenantId !== tenantId ||
    request.action !== action
  ) {
    throw new Error("La solicitud no esta aprobada para esta accion.");
  }
  if (!actor || request.requestedById !== actor.id) {
    throw new Error("La aprobacion pertenece a otro cajero.");
  }
  if (!isRequestFor(request, expected)) {
    throw new Error("La aprobacion corresponde a otra operacion.");
  }
  const { decidedById, decidedByName, decidedAt } = request;
  if (!decidedById || !decidedByName || !decidedAt) throw new Error(noAdministratorMessage);
  const age = now - Date.parse(decidedAt);
  if (Number.isNaN(age) || age > approvalValidityMs) {
    throw new Error("La aprobacion vencio. Pida una nueva.");
  }
  return { id: decidedById, name: decidedByName };
}

/** Does the request name these values? */
export const isRequestFor = (
  { payload }: ApprovalRequest,
  expected: GuardedOperation["expected"],
): boolean => Object.keys(expected).every((key) => payload[key] === expected[key]);

export const noAdministratorMessage = "La aprobacion no indica que administrador la dio.";
