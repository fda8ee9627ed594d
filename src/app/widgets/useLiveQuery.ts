import { useLiveQuery as useQuery } from "dexie-react-hooks";

/**
 * What `read` finds in the local database, read again whenever that changes; undefined before the first answer. Dexie
 * follows only async functions to their end: with a plain one that hands on a promise, it misses what this and other
 * queries read from then on, and their screens stay as they are.
 */
export function useLiveQuery<Answer>(
  read: () => Promise<Answer> | Answer,
  deps: unknown[],
): Answer | undefined;
export function useLiveQuery<Answer, First>(
  read: () => Promise<Answer> | Answer,
  deps: unknown[],
  first: First,
): Answer | First;
export function useLiveQuery<Answer>(
  read: () => Promise<Answer> | Answer,
  deps: unknown[],
  first?: Answer,
): Answer | undefined {
  return useQuery(async () => read(), deps, first);
}
