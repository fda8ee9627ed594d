import { type Context, Hono } from "hono";
import { hostPath } from "../hostRoutes";

/** Knows whether a page is open: each one holds a request as long as it lives. */
export class Presence {
  private count = 0;
  hasSeenAnybody = false;
  private lastLeftAt = Date.now();

  readonly routes = new Hono().post(`${hostPath}/presencia`, (context: Context) => {
    this.count += 1;
    this.hasSeenAnybody = true;
    const leave = () => {
      this.count -= 1;
      this.lastLeftAt = Date.now();
    };
    return context.body(new ReadableStream({ cancel: leave }));
  });

  isAnybodyThere = (): boolean => this.count > 0;

  /** Resolves when no page has been there for some seconds: while one reloads, it is away for a moment. */
  async nobodyLeft(patienceMs = 5000): Promise<void> {
    this.lastLeftAt = Date.now();
    while (this.isAnybodyThere() || Date.now() - this.lastLeftAt < patienceMs) {
      await new Promise((resolve) => setTimeout(resolve, 200));
    }
  }
}
