import { useState } from "react";
import { useNow } from "#app/widgets/useNow";
import { resendSecondsLeft } from "../remoteAdmin/adminCodeRules";

/** The wait before another code can be asked for. Mostly one has just been sent when it starts. */
export function useResendCountdown(sentAt: () => number = Date.now) {
  const [lastSentAt, setLastSentAt] = useState(sentAt);
  const now = Math.max(useNow(), lastSentAt);
  const secondsLeft = resendSecondsLeft(lastSentAt, now);
  return {
    secondsLeft,
    label: secondsLeft > 0 ? `Reenviar en ${secondsLeft} s` : "Reenviar código",
    restart: () => setLastSentAt(Date.now()),
  };
}
