import { useEffect, useState } from "react";

/** True for a while after it was set, as for a word of success. */
export function useBriefly(durationMs: number) {
  const [isOn, setIsOn] = useState(false);
  useEffect(() => {
    if (!isOn) return;
    const timer = setTimeout(() => setIsOn(false), durationMs);
    return () => clearTimeout(timer);
  }, [isOn, durationMs]);
  return [isOn, setIsOn] as const;
}
