import { validateWaiterPin } from "#access/deviceState/waiterPinRules";
import {
  hashWaiterPin,
  isWaiterPinTaken,
  type WaiterPinHash,
} from "#access/deviceState/waiterPins";
import type { User } from "#core/db/records/user";
import type { StaffForm } from "./staffFormRules";

/** What to write about a waiter's PIN; nothing when it stays as it is. Fails when nobody could be told apart by it. */
export async function waiterPinChange(
  { role, waiterPin }: StaffForm,
  /** Everybody of the store, the person himself among them. */
  staff: readonly User[],
  person: User | null,
): Promise<WaiterPinHash | undefined> {
  if (role !== "WAITER" || (!waiterPin && person?.waiterPinHash)) return undefined;
  const problem = validateWaiterPin(waiterPin);
  if (problem) throw new Error(problem);
  if (await isWaiterPinTaken(waiterPin, staff, person?.id)) {
    throw new Error("Ese PIN ya lo usa otro mozo. Elija otro.");
  }
  return hashWaiterPin(waiterPin);
}
