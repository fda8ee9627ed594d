import type { ShiftService } from "#cash/shiftService";
import type { CashShift } from "#core/db/records/cashShift";
import type { DeviceId, TenantId } from "#core/db/records/ids";
import type { Terminal } from "../cajaRules";
import type { TerminalService } from "../terminalService";

interface Removal {
  readonly terminals: {
    readonly updateStatus: (id: DeviceId, status: "REVOKED") => Promise<void>;
    readonly remove: (id: DeviceId) => Promise<void>;
  };
  /** The person sits at it. */
  readonly isThisDevice: boolean;
  /** What is still to be done once the device can sell no more. */
  readonly settle?: () => Promise<void>;
}

/**
 * Blocks a device and takes it off the list. One that only asks for access, or hasn't fetched it, is gone with its no.
 * Whoever sits at it would be shut out by the first step, and could never do the second: there the removal alone does
 * both.
 */
export async function removeDevice(
  { id, status, isUnfetched }: Pick<Terminal, "id" | "status" | "isUnfetched">,
  { terminals, isThisDevice, settle }: Removal,
): Promise<void> {
  if (!isThisDevice && status !== "REVOKED") await terminals.updateStatus(id, "REVOKED");
  if (status === "PENDING" || isUnfetched) return;
  await settle?.();
  await terminals.remove(id);
}

interface Services {
  readonly terminals: Pick<TerminalService, "getOpenShifts">;
  readonly shifts: Pick<ShiftService, "closeUncounted">;
}

/** Nobody will count that drawer any more: its shifts close without a difference, and say so. */
export async function closeShiftsOnDeactivate(
  storeIds: readonly TenantId[],
  terminalId: DeviceId,
  userName: string,
  { terminals, shifts }: Services,
): Promise<void> {
  for (const shift of openShiftsOf(terminalId, await terminals.getOpenShifts(storeIds))) {
    const notes = `Cerrado al desactivar la caja por ${userName}, sin contar el dinero.`;
    await shifts.closeUncounted(shift, notes);
  }
}

export const openShiftsOf = (terminalId: DeviceId, shifts: readonly CashShift[]): CashShift[] =>
  shifts.filter((shift) => shift.terminalId === terminalId);
