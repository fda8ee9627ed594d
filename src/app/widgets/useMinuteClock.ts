import { useEffect, useState } from "react";

/** The time, to the minute: what depends on it is worked out once a minute and not more often. */
export function useMinuteClock(): Date {
  const [now, setNow] = useState(() => new Date());

  useEffect(() => {
    const timer = setInterval(() => {
      const time = new Date();
      setNow((shown) => (isSameMinute(shown, time) ? shown : time));
    }, 15_000);
    return () => clearInterval(timer);
  }, []);

  return now;
}

const isSameMinute = (a: Date, b: Date): boolean =>
  a.getHours() === b.getHours() && a.getMinutes() === b.getMinutes();
