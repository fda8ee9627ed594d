import type { LocalDatabase } from "#core/db/localDatabase";
import type { SaleId } from "#core/db/records/ids";
import { saleOutboxId } from "../payloadRules";
import { dueBeforeAll } from "./drainSunatOutbox";
import type { SunatLoop } from "./sunatLoop";

/** What this device still has to hand in, one sale at a time. */
export class WaitingDocuments {
  constructor(
    private readonly db: LocalDatabase,
    private readonly loop: Pick<SunatLoop, "notify">,
  ) {}

  /** Why the sale's boleta or factura is still here. */
  async readProblem(saleId: SaleId): Promise<string | null> {
    return (await this.unfinished(saleId).first())?.lastError ?? null;
  }

  /** Tries at once, and fails with what still stops it. */
  async resend(saleId: SaleId): Promise<void> {
    await this.unfinished(saleId).modify((entry, stored) => {
      const { lastError: _earlier, ...rest } = entry;
      stored.value = { ...rest, nextAttemptAt: dueBeforeAll };
    });
    await this.loop.notify();
    const problem = await this.readProblem(saleId);
    if (problem) throw new Error(problem);
  }

  private unfinished(saleId: SaleId) {
    return this.db.sunatOutbox
      .where("id")
      .equals(saleOutboxId(saleId))
      .filter(({ status }) => status !== "DONE" && status !== "FAILED");
  }
}
