/*
 * Registers a navigation guard while `isHolding` is true, keeps the last navigation it stopped in
 * state so the screen can ask about it, and forgets it on `stay`.
 */
import { useEffect, useState } from "react";
import { type HeldUntil, setNavigationGuard } from "./navigationGuard";

/** While it holds, whoever leaves the screen waits for `held.proceed`. */
export function useHeldNavigation(isHolding: boolean, until?: HeldUntil) {
  const [held, setHeld] = useState<{ readonly proceed: () => void } | null>(null);
  useEffect(() => {
    if (!isHolding) return;
    return setNavigationGuard((proceed) => {
      setHeld({ proceed });
      return true;
    }, until);
  }, [isHolding, until]);
  return { held, stay: () => setHeld(null) };
}
