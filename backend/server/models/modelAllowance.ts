import type { Database } from "../database/database";
import { AttemptCounter } from "../signIn/attemptLimits";
import type { ModelAddress } from "./modelService";

type Question = "REVIEW" | "INVOICE" | "CHAT";

/** Why the model isn't asked. Who has asked enough for today hears the same as where there is no model. */
type Refusal = "RATE_LIMIT" | "AI_NOT_CONFIGURED";

export const refusalStatus = { RATE_LIMIT: 429, AI_NOT_CONFIGURED: 503 } as const;

/** Of each kind, from one business. */
const questionsAMinute = 10;

/**
 * The operator pays for every question, and anybody can open a business. What was asked today is counted in the database;
 * of the last minute a server that starts again knows nothing, and needn't.
 */
export class ModelAllowance {
  private readonly lastMinute = new AttemptCounter(60_000);

  constructor(
    private readonly database: Database,
    private readonly address: ModelAddress | undefined,
  ) {}

  /** Counts a question that is about to be asked, or answers why it may not be. */
  async take(business: string, question: Question): Promise<Refusal | null> {
    if (!this.address) return "AI_NOT_CONFIGURED";
    const key = `${question} ${business}`;
    if (this.lastMinute.countOf(key) >= questionsAMinute) return "RATE_LIMIT";
    this.lastMinute.add(key, 1);
    const [today] = await this.database.query<{ taken: boolean }>(
      "select private.take_model_call($1, $2) as taken",
      [business, this.address.callsADay],
    );
    return today?.taken ? null : "AI_NOT_CONFIGURED";
  }
}
