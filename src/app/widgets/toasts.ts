export type ToastKind = "INFO" | "SUCCESS" | "ERROR";

export interface Toast {
  readonly id: number;
  readonly kind: ToastKind;
  readonly message: string;
}

let toasts: readonly Toast[] = [];
let lastId = 0;
const timers = new Map<number, ReturnType<typeof setTimeout>>();
const subscribers = new Set<() => void>();

/** Tells what happened without stopping the work. Errors stay until someone closes them or leaves the screen. */
export function showToast(
  message: string,
  kind: ToastKind = "SUCCESS",
  dismissAfterMs = kind === "ERROR" ? null : 5000,
): number {
  lastId += 1;
  const id = lastId;
  replaceToasts([...toasts, { id, kind, message }]);
  if (dismissAfterMs !== null) {
    timers.set(
      id,
      setTimeout(() => dismissToast(id), dismissAfterMs),
    );
  }
  return id;
}

export function dismissToast(id: number) {
  clearTimeout(timers.get(id));
  timers.delete(id);
  replaceToasts(toasts.filter((toast) => toast.id !== id));
}

export function getToasts(): readonly Toast[] {
  return toasts;
}

export function subscribeToToasts(onChange: () => void): () => void {
  subscribers.add(onChange);
  return () => subscribers.delete(onChange);
}

function replaceToasts(next: readonly Toast[]) {
  toasts = next;
  for (const notify of subscribers) notify();
}
