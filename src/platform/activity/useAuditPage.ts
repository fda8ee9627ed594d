import { useEffect, useEffectEvent, useRef, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { errorMessage } from "#app/widgets/errorMessage";
import type { AuditEntry, PeriodBounds } from "./activityRules";

const pageSize = 50;
const typingMs = 300;

interface AuditFilter {
  readonly bounds: PeriodBounds;
  readonly actions: readonly string[];
  readonly search: string;
}

/** The log page by page. Another filter begins at the top again; only the latest question counts. */
export function useAuditPage({ bounds, actions, search }: AuditFilter) {
  const [entries, setEntries] = useState<readonly AuditEntry[]>([]);
  const [cursor, setCursor] = useState<AuditEntry | null>(null);
  const [isLoading, setIsLoading] = useState(true);
  const [error, setError] = useState<string | null>(null);
  const [typed, setTyped] = useState(search);
  const latest = useRef(0);

  useEffect(() => {
    const timer = setTimeout(() => setTyped(search), typingMs);
    return () => clearTimeout(timer);
  }, [search]);

  async function load(before: AuditEntry | null): Promise<void> {
    latest.current += 1;
    const question = latest.current;
    setIsLoading(true);
    setError(null);
    if (!before) {
      setEntries([]);
      setCursor(null);
    }
    try {
      const query = { limit: pageSize, before, bounds, actions, search: typed };
      const page = await serviceRegistry.platform.listAuditPage(query);
      if (question !== latest.current) return;
      setEntries((shown) => (before ? withoutRepeats([...shown, ...page]) : page));
      setCursor(page.length < pageSize ? null : (page.at(-1) ?? null));
    } catch (cause) {
      if (question === latest.current) setError(errorMessage(cause, "Sin conexion con la nube"));
    }
    if (question === latest.current) setIsLoading(false);
  }

  const reload = useEffectEvent(() => void load(null));
  const { from, to } = bounds;
  const kinds = actions.join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: they say when.
  useEffect(() => reload(), [from, to, kinds, typed]);

  return {
    entries,
    isLoading,
    error,
    hasMore: cursor !== null,
    loadMore: () => void (cursor && load(cursor)),
    reload: () => void load(null),
  };
}

const withoutRepeats = (entries: readonly AuditEntry[]): AuditEntry[] => [
  ...new Map(entries.map((entry) => [entry.id, entry])).values(),
];
