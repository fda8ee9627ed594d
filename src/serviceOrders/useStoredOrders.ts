import { useRef } from "react";
import { errorMessage } from "#app/widgets/errorMessage";
import { useLiveQuery } from "#app/widgets/useLiveQuery";

interface Stored<Data> {
  /** Undefined until it was read once. After a failure it is what was read before. */
  readonly data: Data | undefined;
  readonly error: string | null;
}

/** Reads records of the workshop, again whenever one of them changes. */
export function useStoredOrders<Data>(
  read: () => Promise<Data>,
  inputs: readonly unknown[],
): Stored<Data> {
  const last = useRef<Data>(undefined);
  const answer = useLiveQuery(async (): Promise<Stored<Data>> => {
    try {
      last.current = await read();
      return { data: last.current, error: null };
    } catch (cause) {
      return { data: last.current, error: errorMessage(cause) };
    }
  }, [...inputs]);
  return answer ?? { data: undefined, error: null };
}
