import { useEffect, useEffectEvent, useState } from "react";
import { canChargeOnFormFactor, isApprovedCaja } from "#access/deviceState/chargingRules";
import type { Terminal } from "#access/terminals/cajaRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useFormFactor } from "#app/widgets/formFactor";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { ClosingCount } from "#cash/closingRules";
import type { NewShift } from "#cash/openingRules";
import type { DeclaredTotals } from "#cash/shiftFigureRules";
import type { KnownShift } from "#cash/shiftTotalsRules";
import type { ShiftId, TenantId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";
import { useCurrentShift } from "./useCurrentShift";

type CountedFund = Pick<
  NewShift,
  "initialCash" | "initialCashUSD" | "denominations" | "openingJustification"
>;

/** The drawer that somebody works with on this register, and the dialogs about it. */
export function useShiftManager(user: User, storeId: TenantId | null, terminal: Terminal) {
  const { currentShift, reloadShift } = useCurrentShift({
    storeId,
    userId: user.id,
    role: user.role,
    terminalId: terminal.id,
  });
  const [openDialog, setOpenDialog] = useState<ShiftDialog | null>(null);
  const [whenTill, setWhenTill] = useState<{ readonly goOn: () => void } | null>(null);
  const [prefilledAuditClosing, setPrefilledAuditClosing] = useState<DeclaredTotals | null>(null);
  const [completedShiftReport, setCompletedShiftReport] = useState<KnownShift | null>(null);

  const { formFactor } = useFormFactor();
  const mayActAsTill =
    isApprovedCaja(terminal.status, terminal.deviceClass) &&
    canChargeOnFormFactor(formFactor) &&
    user.role !== "WAITER";

  const ownLooseId =
    currentShift?.cashierId === user.id && !currentShift.terminalId ? currentShift.id : null;
  const place = useEffectEvent((shiftId: ShiftId) => {
    void serviceRegistry.shifts.placeAtRegister(shiftId, terminal).catch((error: unknown) => {
      console.error("[caja] No se pudo llevar el turno a esta caja", error);
    });
  });
  useEffect(() => {
    if (mayActAsTill && ownLooseId) place(ownLooseId);
  }, [mayActAsTill, ownLooseId]);

  function showCajaBlocked(goOn: () => void): void {
    setWhenTill({ goOn });
    setOpenDialog("CAJA_BLOCKED");
  }

  /** What somebody else left open here is counted first, by whoever comes next. */
  const forgottenShift = useLiveQuery(async () => {
    if (!storeId || currentShift !== null) return null;
    const open = await serviceRegistry.shifts.findShiftAt(storeId, terminal.id);
    return open?.cashierId === user.id ? null : open; // her own is only just being opened
  }, [storeId, terminal.id, user.id, currentShift]);
  const shiftToClose = currentShift ?? forgottenShift ?? null;

  /** Both need a register: elsewhere the person is told so instead. */
  function requestAsTill(dialog: "OPEN_SHIFT" | "CASH_MOVEMENT"): void {
    if (mayActAsTill) setOpenDialog(dialog);
    else showCajaBlocked(() => setOpenDialog(dialog));
  }

  /** Null until it is known: nobody counts before there is something to compare with. */
  const opening = useLiveQuery(async () => {
    if (openDialog !== "OPEN_SHIFT") return null;
    const { shifts } = serviceRegistry;
    const reference = storeId
      ? await shifts.getOpeningReference(storeId, user.id, terminal.id).catch(() => null)
      : null;
    return { reference };
  }, [openDialog, storeId, user.id, terminal.id]);

  function shownDialog(): ShiftDialog | null {
    if (forgottenShift && needsOwnDrawer(openDialog)) return "CLOSE_SHIFT";
    return openDialog === "OPEN_SHIFT" && !opening ? null : openDialog;
  }

  return {
    currentShift: currentShift ?? null,
    /** The one in which the person works, or what somebody else left open at this register. */
    shiftToClose,
    isShiftKnown: currentShift !== undefined,
    mayActAsTill,
    reloadShift,
    openDialog: shownDialog(),
    closeDialog: () => setOpenDialog(null),
    openingReference: opening?.reference ?? null,
    requestOpenShift: () => requestAsTill("OPEN_SHIFT"),
    requestCashMovement: () => requestAsTill("CASH_MOVEMENT"),
    requestCloseShift(declared: DeclaredTotals | null) {
      setPrefilledAuditClosing(declared);
      setOpenDialog("CLOSE_SHIFT");
    },
    /** Says that this device is no register. Once it has become one, `goOn` does what the person came for. */
    showCajaBlocked,
    goOnAsTill() {
      setOpenDialog(null);
      whenTill?.goOn();
    },
    prefilledAuditClosing,
    completedShiftReport,
    closeShiftReport: () => setCompletedShiftReport(null),

    async handleConfirmOpenShift(fund: CountedFund): Promise<void> {
      if (!mayActAsTill) {
        throw new Error(
          "Este equipo no está aprobado como caja. Cobre en una caja aprobada de la tienda.",
        );
      }
      await serviceRegistry.shifts.openShift({
        ...fund,
        tenantId: storeId ?? "",
        terminalId: terminal.id,
        terminalName: terminal.deviceName || "Caja Mostrador",
        cashierId: user.id,
        cashierName: user.name,
        cashierRole: user.role,
      });
      await reloadShift();
      // A yes can come long after the dialog was closed and another one opened.
      setOpenDialog((current) => (current === "OPEN_SHIFT" ? null : current));
    },

    async handleConfirmCloseShift(count: ClosingCount): Promise<void> {
      if (!shiftToClose) return;
      const closedBy = { id: user.id, name: user.name };
      const closed = await serviceRegistry.shifts.closeShift(shiftToClose, { ...count, closedBy });
      setCompletedShiftReport(closed);
      setOpenDialog(null);
      setPrefilledAuditClosing(null);
      await reloadShift();
    },
  };
}

/** Only one is open at a time. */
type ShiftDialog = "OPEN_SHIFT" | "CLOSE_SHIFT" | "CASH_MOVEMENT" | "CAJA_BLOCKED";

const needsOwnDrawer = (dialog: ShiftDialog | null): boolean =>
  dialog === "OPEN_SHIFT" || dialog === "CASH_MOVEMENT";

export type ShiftManager = ReturnType<typeof useShiftManager>;
