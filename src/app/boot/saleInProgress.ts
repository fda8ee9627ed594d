// Whether the counter holds a ticket: the page must not reload under it. The root component says so.

let isSelling = false;
const waiting = new Set<() => void>();

export function setSaleInProgress(isInProgress: boolean): void {
  isSelling = isInProgress;
  if (isSelling) return;
  for (const proceed of waiting) proceed();
  waiting.clear();
}

export function isSaleInProgress(): boolean {
  return isSelling;
}

/** Resolves when no sale is in progress, at once when there is none. */
export function saleFinished(): Promise<void> {
  return isSelling ? new Promise((resolve) => waiting.add(resolve)) : Promise.resolve();
}
