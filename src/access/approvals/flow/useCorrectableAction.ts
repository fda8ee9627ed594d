import { useState } from "react";
import { errorMessage } from "#app/widgets/errorMessage";
import { type Action, useAction } from "#app/widgets/useAction";

/** An action whose error goes away as soon as somebody begins to put it right. */
export function useCorrectableAction(
  operation: () => Promise<void>,
): Action & { readonly clearError: () => void } {
  const [error, setError] = useState<string | null>(null);
  const { run, isRunning } = useAction(async () => {
    setError(null);
    await operation().catch((cause: unknown) => setError(errorMessage(cause)));
  });
  return { run, isRunning, error, clearError: () => setError(null) };
}
