import { useCallback, useRef, useState } from "react";
import { errorMessage } from "./errorMessage";

export interface Action<Inputs extends unknown[] = []> {
  readonly run: (...inputs: Inputs) => Promise<void>;
  readonly isRunning: boolean;
  /** The sentence it failed with, ready to show. */
  readonly error: string | null;
  /** For when somebody begins to put it right. */
  readonly clearError: () => void;
}

/** Runs a domain operation and keeps the sentence it failed with, ready to show. */
export function useAction<Inputs extends unknown[] = []>(
  operation: (...inputs: Inputs) => Promise<void>,
  /** What is shown for a fault that nobody worded. */
  generalFailure?: string,
): Action<Inputs> {
  const running = useRef(false); // a second press can come before the next render
  const [isRunning, setIsRunning] = useState(false);
  const [error, setError] = useState<string | null>(null);

  async function run(...inputs: Inputs) {
    if (running.current) return;
    running.current = true;
    setIsRunning(true);
    setError(null);
    try {
      await operation(...inputs);
    } catch (cause) {
      setError(errorMessage(cause, generalFailure));
    }
    setIsRunning(false);
    running.current = false;
  }

  const clearError = useCallback(() => setError(null), []);
  return { run, isRunning, error, clearError };
}
