const bells = new Set<() => void>();

/** Opens the notifications under the bell that is on the screen. */
export function openNotifications(): void {
  for (const open of bells) open();
}

/** Answers the way to stop. */
export function onNotificationsAsked(open: () => void): () => void {
  bells.add(open);
  return () => bells.delete(open);
}
