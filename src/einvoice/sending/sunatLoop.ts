import type { SunatCloudStep } from "./sunatCloudStep";

const sunatLoopIntervalMs = 60_000;

/** The background worker of electronic documents: a pass every minute, when the device comes online, and on request. */
export class SunatLoop {
  private timer: ReturnType<typeof setInterval> | null = null;
  private running: Promise<void> | null = null;
  private isRerunWanted = false;

  constructor(
    private readonly cloud: Pick<SunatCloudStep, "beforeRun" | "afterRun">,
    private readonly drain: () => Promise<unknown>,
    private readonly hasNewDocuments: () => Promise<boolean>,
  ) {}

  start(): void {
    if (this.timer !== null) return;
    this.timer = setInterval(this.notify, sunatLoopIntervalMs);
    globalThis.addEventListener("online", this.notify);
    void this.notify();
  }

  /** A pass in progress ends by itself. */
  stop(): void {
    if (this.timer === null) return;
    clearInterval(this.timer);
    this.timer = null;
    globalThis.removeEventListener("online", this.notify);
  }

  /** Settles when the work it started or joined is done. Offline there is none. */
  readonly notify = (): Promise<void> => {
    if (!navigator.onLine) return Promise.resolve();
    if (this.running) {
      this.isRerunWanted = true;
      return this.running;
    }
    this.running = this.runPass().finally(() => {
      this.running = null;
    });
    return this.running;
  };

  /** After a sync cycle: what was just sold needn't wait for the minute to pass. */
  readonly notifyOfNew = async (): Promise<void> => {
    if (await this.hasNewDocuments()) await this.notify();
  };

  private async runPass(): Promise<void> {
    do {
      this.isRerunWanted = false;
      await runStep("Series y pendientes SUNAT en la nube", () => this.cloud.beforeRun());
      await runStep("Cola SUNAT", this.drain);
      await runStep("Respaldo de la cola SUNAT", () => this.cloud.afterRun());
    } while (this.isRerunWanted);
  }
}

/** A step that fails ends only itself. */
const runStep = (label: string, step: () => Promise<unknown>): Promise<unknown> =>
  step().catch((cause: unknown) => console.error(`${label}:`, cause));
