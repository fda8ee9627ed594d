import { useEffect } from "react";

/** While it holds, the browser asks before it closes the page or loads it anew. */
export function useUnloadWarning(isHolding: boolean): void {
  useEffect(() => {
    if (!isHolding) return;
    const over = new AbortController();
    window.addEventListener("beforeunload", (event) => event.preventDefault(), over);
    return () => over.abort();
  }, [isHolding]);
}
