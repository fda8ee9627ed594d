import { CircleAlert, CircleCheck, Info, X } from "lucide-react";
import { useId, useLayoutEffect, useSyncExternalStore } from "react";
import { classNames } from "./classNames";
import { IconButton } from "./IconButton";
import styles from "./ToastHost.module.css";
import { dismissToast, getToasts, subscribeToToasts, type Toast, type ToastKind } from "./toasts";

/** Shows the toasts. A shell holds one; every open overlay brings its own and takes over. */
export function ToastHost() {
  const isTopmost = useTopmostHost();
  const toasts = useSyncExternalStore(subscribeToToasts, getToasts);
  if (!isTopmost || toasts.length === 0) return null;
  return (
    <div className={styles.host}>
      {toasts.map((toast) => (
        <ToastMessage key={toast.id} toast={toast} />
      ))}
    </div>
  );
}

const icons = { INFO: Info, SUCCESS: CircleCheck, ERROR: CircleAlert };
const looks: Record<ToastKind, string | undefined> = {
  INFO: undefined,
  SUCCESS: styles.success,
  ERROR: styles.error,
};

function ToastMessage({ toast }: { toast: Toast }) {
  const Icon = icons[toast.kind];
  return (
    <div className={classNames(styles.toast, looks[toast.kind])}>
      <Icon size={20} />
      <p role={toast.kind === "ERROR" ? "alert" : "status"}>{toast.message}</p>
      <IconButton icon={X} label="Cerrar aviso" onClick={() => dismissToast(toast.id)} />
    </div>
  );
}

// What lies below an open dialog can't be tapped, so only the host of the topmost layer shows toasts.
let hosts: readonly string[] = [];
const hostWatchers = new Set<() => void>();

function useTopmostHost(): boolean {
  const id = useId();
  useLayoutEffect(() => {
    replaceHosts([...hosts, id]);
    return () => replaceHosts(hosts.filter((host) => host !== id));
  }, [id]);
  return useSyncExternalStore(watchHosts, () => hosts.at(-1)) === id;
}

function watchHosts(onChange: () => void) {
  hostWatchers.add(onChange);
  return () => hostWatchers.delete(onChange);
}

function replaceHosts(next: readonly string[]) {
  hosts = next;
  for (const notify of hostWatchers) notify();
}
