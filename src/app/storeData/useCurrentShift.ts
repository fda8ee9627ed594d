/*
 * Asks the shift service for the active shift, and again after each stored change to the cash
 * shifts. Every answer is kept with the place it was asked for, so a change of store, person or
 * register hides the old one without a reset.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { localDb } from "#core/db/localDatabase";
import type { CashShift } from "#core/db/records/cashShift";
import type { DeviceId, TenantId, UserId } from "#core/db/records/ids";
import type { UserRole } from "#core/db/records/user";
import { watchTable } from "./watchTable";

interface Place {
  readonly storeId: TenantId | null;
  readonly userId: UserId;
  readonly role: UserRole;
  readonly terminalId: DeviceId;
}

/** The open shift that somebody works in on this register: null when there is none, undefined while it loads. */
export function useCurrentShift({ storeId, userId, role, terminalId }: Place) {
  const place = [storeId, userId, role, terminalId].join(" ");
  const [answer, setAnswer] = useState<{ place: string; shift: CashShift | null } | null>(null);
  // Numbers the questions. It is a ref because counting must not render again.
  const questions = useRef(0);

  /** Never fails: it follows what was stored already. */
  const reloadShift = useCallback(async (): Promise<void> => {
    questions.current += 1;
    const question = questions.current;
    try {
      const person = { id: userId, role };
      const { shifts } = serviceRegistry;
      const shift = await shifts.getActiveShift(storeId ?? undefined, person, terminalId);
      // Only the latest question may answer: if 1 returns after 2 was asked, it is dropped.
      if (question === questions.current) setAnswer({ place, shift });
    } catch (error) {
      // After a failure the last answer stands; without one the shift stays undefined.
      console.error("[datos] No se pudo leer el turno de caja", error);
    }
  }, [storeId, userId, role, terminalId, place]);

  useEffect(() => {
    void reloadShift();
    return watchTable(localDb.cashShifts, () => void reloadShift());
  }, [reloadShift]);

  // An answer for another place counts as still loading, not as no shift.
  return { currentShift: answer?.place === place ? answer.shift : undefined, reloadShift };
}
