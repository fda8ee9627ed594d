import { createContext, type SetStateAction, useContext, useSyncExternalStore } from "react";

/** What somebody began on a screen. It lasts as long as he works here, and in one store. */
export class KeptState {
  private readonly values = new Map<string, unknown>();
  private readonly listeners = new Set<() => void>();

  read<Value>(name: string, initial: Value): Value {
    return this.values.has(name) ? (this.values.get(name) as Value) : initial;
  }

  write(name: string, value: unknown): void {
    this.values.set(name, value);
    for (const listener of this.listeners) listener();
  }

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };
}

export const KeptStateContext = createContext<KeptState | null>(null);

/** As `useState`, for what must still be there when its screen is opened again. */
export function useKeptState<Value>(name: string, initial: Value) {
  const kept = useContext(KeptStateContext);
  if (!kept) throw new TypeError("Nobody works here.");
  const value = useSyncExternalStore(kept.subscribe, () => kept.read(name, initial));
  const change = (action: SetStateAction<Value>): void => {
    const next = action instanceof Function ? action(kept.read(name, initial)) : action;
    kept.write(name, next);
  };
  return [value, change] as const;
}
