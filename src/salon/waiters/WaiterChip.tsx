/*
 * Shows the name of the waiter being served for and, where the device allows it, lets another one
 * step in by PIN or step out again. The session holds who is acting; the chip itself keeps just
 * whether the PIN pad is open.
 */
import { UserRound, X } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { IconButton } from "#app/widgets/IconButton";
import type { WaiterSession } from "./useWaiterSession";
import styles from "./WaiterChip.module.css";
import { WaiterPinPad } from "./WaiterPinPad";

interface WaiterChipProps {
  session: WaiterSession;
  /** The device is a waiter's own: nobody else steps in. */
  isLocked: boolean;
}

/** Who serves on this device, and the way to change that. */
export function WaiterChip({ session, isLocked }: WaiterChipProps) {
  const { actor, hasWaiters, isSwitched, canSwitch } = session;
  const [isTyping, setIsTyping] = useState(false);
  // Stays below useState, since hooks must run in the same order on every render.
  if (!hasWaiters) return null;
  const label = `Mozo: ${actor.name}`;
  // Plain text if nobody can be switched to. Somebody already switched keeps the buttons even on a
  // locked device, or there would be no way to step out.
  if ((isLocked || !canSwitch) && !isSwitched) return <span className={styles.name}>{label}</span>;

  // The pad is mounted while isTyping holds, so it opens with an empty PIN.
  return (
    <div className={styles.chip}>
      <ActionButton
        label={label}
        icon={UserRound}
        variant="secondary"
        onClick={() => setIsTyping(true)}
      />
      {isSwitched && (
        <IconButton
          icon={X}
          label="Dejar de atender como este mozo"
          framed
          onClick={session.stepOut}
        />
      )}
      {isTyping && (
        <WaiterPinPad onIdentify={session.identify} onClose={() => setIsTyping(false)} />
      )}
    </div>
  );
}
