interface ErrorReportingSettings {
  /** Where reports are posted, as JSON. */
  readonly endpoint: string;
  readonly environment: string;
  /** The share of page loads whose times are reported, 0 to 1. */
  readonly tracesSampleRate: number;
}

interface ReportDetails {
  readonly tags: Readonly<Record<string, string>>;
  readonly extra?: unknown;
}

/** Sends failures and load times to the operator's error-reporting service. It keeps no queue. */
export class ErrorReportingClient {
  constructor(private readonly settings: ErrorReportingSettings) {
    if (Math.random() < settings.tracesSampleRate) this.reportPageLoad();
  }

  async captureException(error: Error, { tags, extra }: ReportDetails): Promise<void> {
    const { name, message, stack } = error;
    await this.post({ type: "error", name, message, stack, tags, extra });
  }

  private reportPageLoad(): void {
    const observer = new PerformanceObserver((list) => {
      const load = list.getEntries()[0] as PerformanceNavigationTiming | undefined;
      if (!load) return;
      observer.disconnect();
      const { responseEnd, domInteractive, loadEventEnd } = load;
      this.post({ type: "page-load", responseEnd, domInteractive, loadEventEnd }).catch(() => {});
    });
    observer.observe({ type: "navigation", buffered: true });
  }

  private async post(report: object): Promise<void> {
    await fetch(this.settings.endpoint, {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify({
        ...report,
        environment: this.settings.environment,
        at: new Date().toISOString(),
        page: location.pathname, // never the whole address: after a sign-in it can carry tokens
      }),
    });
  }
}
