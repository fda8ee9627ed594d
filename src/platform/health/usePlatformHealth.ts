import { useEffect, useEffectEvent, useRef, useState } from "react";
import { appVersion } from "#app/host/appVersion";
import { resolveAppUrl } from "#app/host/nativeHost";
import { serviceRegistry } from "#app/serviceRegistry";
import { errorMessage } from "#app/widgets/errorMessage";
import type { PublishedVersions } from "./healthFilterRules";

const pollMs = 60_000;

/** What the cloud last answered. An older answer never comes over a newer one, and a failure keeps what was there. */
function useAnswer<Answer>(ask: () => Promise<Answer>) {
  const [answer, setAnswer] = useState<Answer | null>(null);
  const [isLoading, setIsLoading] = useState(true);
  const [error, setError] = useState<string | null>(null);
  const lastAsked = useRef(0);
  const lastShown = useRef(0);

  async function reload(): Promise<void> {
    lastAsked.current += 1;
    const question = lastAsked.current;
    setIsLoading(true);
    const [found, problem] = await ask().then(
      (value) => [value, null] as const,
      (cause: unknown) => [null, errorMessage(cause, "Sin conexion con la nube")] as const,
    );
    if (question > lastShown.current) {
      lastShown.current = question;
      if (found) setAnswer(found);
      setError(problem);
    }
    if (question === lastAsked.current) setIsLoading(false);
  }

  return { answer, isLoading, error, reload };
}

/** The platform's figures, read once, and the tills' reports, read every minute. */
export function usePlatformHealth() {
  const metrics = useAnswer(() => serviceRegistry.platform.getMetrics());
  const health = useAnswer(() => serviceRegistry.platform.getSyncHealth());
  const loadMetrics = useEffectEvent(() => void metrics.reload());
  const loadHealth = useEffectEvent(() => void health.reload());
  useEffect(() => {
    loadMetrics();
    loadHealth();
    const timer = setInterval(() => loadHealth(), pollMs);
    return () => clearInterval(timer);
  }, []);
  return { metrics, health };
}

/** The versions that devices should run. Without an answer only those in a browser are compared. */
export function usePublishedVersions(): PublishedVersions {
  const [published, setPublished] = useState<PublishedVersions>({
    WINDOWS: null,
    ANDROID: null,
    WEB: appVersion,
  });
  useEffect(() => {
    let isOver = false;
    void fetchReleases().then((releases) => {
      if (!isOver && releases) setPublished((versions) => ({ ...versions, ...releases }));
    });
    return () => {
      isOver = true;
    };
  }, []);
  return published;
}

async function fetchReleases(): Promise<Pick<PublishedVersions, "WINDOWS" | "ANDROID"> | null> {
  try {
    const response = await fetch(resolveAppUrl("/api/desktop/latest"));
    if (response.status !== 200) return null;
    const { version, androidVersion } = await response.json();
    const textOrNull = (value: unknown) => (typeof value === "string" && value ? value : null);
    return { WINDOWS: textOrNull(version), ANDROID: textOrNull(androidVersion) };
  } catch {
    return null;
  }
}
