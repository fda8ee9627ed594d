import { readKioskBusiness, stopKioskMode } from "#app/host/kioskMode";
import type { ShiftService } from "#cash/shiftService";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { ApprovalAction, ApprovalRequest } from "#core/db/records/approvalRequest";
import type { CashMovementReason } from "#core/db/records/cashShift";
import type { DeviceId } from "#core/db/records/ids";
import type { PaymentMethod } from "#core/db/records/sale";
import type { User } from "#core/db/records/user";
import type { CancelSaleRequest } from "#pos/sales/corrections/correctionRules";
import type { SaleCorrectionService } from "#pos/sales/corrections/saleCorrectionService";
import { foreignKioskText } from "../kiosk/kioskRules";
import { type Authorization, approvalValidityMs } from "./approvalRules";
import { assertApproverIsAdmin, consumeApproval } from "./authorization";

type ApplyRequest = (
  request: ApprovalRequest,
  actor: User,
  authorization: Authorization,
) => Promise<void>;

/** A record that the request is about is still on its way: another try will do. */
class NotYetArrivedError extends Error {}

/** Does on this device what its people asked for and an administrator has allowed since. */
export class ApprovedRequests {
  /** Each operation uses up the yes itself, in its own transaction: it can't happen twice. */
  readonly #operations: Partial<Record<ApprovalAction, ApplyRequest>> = {
    CANCEL_SALE: async (...allowed) =>
      this.services.saleCorrections.cancelSale(await this.#correctionOf(...allowed)),
    CHANGE_PAYMENT: async (request, ...allowed) =>
      this.services.saleCorrections.changePaymentMethod({
        ...(await this.#correctionOf(request, ...allowed)),
        newMethod: asString(request.payload.newMethod) as PaymentMethod,
      }),
    CASH_WITHDRAWAL: (request, actor, authorization) =>
      this.#withdrawCash(request, actor, authorization),
    KIOSK_EXIT: (request, _actor, authorization) => this.#leaveKiosk(request, authorization),
  };

  constructor(
    private readonly db: LocalDatabase,
    private readonly services: {
      readonly shifts: Pick<ShiftService, "executeCashMovement">;
      readonly saleCorrections: Pick<SaleCorrectionService, "cancelSale" | "changePaymentMethod">;
    },
  ) {}

  /** Call it after records arrived. Answers how many requests were carried out. */
  async applyAll(deviceId: DeviceId): Promise<number> {
    const approved = await this.db.approvalRequests.where("status").equals("APPROVED").toArray();
    let applied = 0;
    for (const request of approved) {
      const operation = this.#operations[request.action];
      if (!operation || request.deviceId !== deviceId) continue;
      try {
        await this.#apply(request, operation);
        applied += 1;
      } catch (error) {
        await this.#giveUp(request, error);
      }
    }
    return applied;
  }

  async #apply(request: ApprovalRequest, operation: ApplyRequest): Promise<void> {
    const requester = await this.db.users.get(request.requestedById);
    if (!requester) {
      throw new NotYetArrivedError("El cajero que pidio la accion aun no llega a este equipo.");
    }
    const actor = { ...requester, tenantId: request.tenantId };
    await operation(request, actor, { kind: "APPROVED", requestId: request.id });
  }

  /** The cashier sees why. What is only waiting for a record gets an hour. */
  async #giveUp(request: ApprovalRequest, error: unknown): Promise<void> {
    const waitedMs = Date.now() - Date.parse(request.decidedAt ?? request.requestedAt);
    if (error instanceof NotYetArrivedError && waitedMs <= approvalValidityMs) return;

    const message = error instanceof Error && error.message;
    const { approvalRequests } = this.db;
    await this.db.transaction("rw", approvalRequests, async () => {
      const stored = await approvalRequests.get(request.id);
      if (stored?.status !== "APPROVED") return;
      await approvalRequests.update(request.id, {
        status: "FAILED",
        applyError: message || "No se pudo aplicar la solicitud.",
        appliedAt: new Date().toISOString(),
      });
    });
  }

  async #correctionOf(
    { payload, reason }: ApprovalRequest,
    currentUser: User,
    authorization: Authorization,
  ): Promise<CancelSaleRequest> {
    const saleId = asString(payload.saleId);
    if (!(await this.db.sales.get(saleId))) {
      throw new NotYetArrivedError("La venta aun no llega a esta caja.");
    }
    return { saleId, reason, authorization, currentShift: null, currentUser };
  }

  async #withdrawCash(
    request: ApprovalRequest,
    actor: User,
    authorization: Authorization,
  ): Promise<void> {
    const { payload, tenantId } = request;
    const shift = await this.db.cashShifts.get(asString(payload.shiftId));
    if (shift?.status !== "OPEN") throw new Error("El turno del retiro ya no esta abierto.");
    await this.services.shifts.executeCashMovement({
      shift,
      tenantId,
      cashierId: actor.id,
      cashierName: actor.name,
      cashierRole: actor.role,
      type: "OUT",
      numAmount: Number(payload.amount),
      amountUSD: typeof payload.amountUSD === "number" ? payload.amountUSD : undefined,
      reason: asString(payload.movementReason) as CashMovementReason,
      notes: asString(payload.notes),
      authorization,
    });
  }

  async #leaveKiosk(request: ApprovalRequest, authorization: Authorization): Promise<void> {
    const { tenantId, decidedAt, decidedById = "" } = request;
    const ageMs = Date.now() - Date.parse(decidedAt ?? "");
    if (!(ageMs <= approvalValidityMs)) {
      throw new Error("La aprobacion vencio. Pida una nueva.");
    }
    const refusal = foreignKioskText(
      readKioskBusiness(),
      { tenantId },
      await this.db.tenants.toArray(),
    );
    if (refusal) throw new Error(refusal);
    await assertApproverIsAdmin(this.db, decidedById, tenantId);
    await this.db.transaction("rw", this.db.approvalRequests, () =>
      consumeApproval(this.db, authorization, null),
    );
    await stopKioskMode();
  }
}

const asString = (value: unknown): string => (typeof value === "string" ? value : "");
