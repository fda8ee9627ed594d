import { nextAttemptTime } from "#einvoice/sending/serviceAnswerRules";
import type { Database } from "../database/database";
import type { Companies } from "./companies";
import type { Judgement, SentDocument, TaxAuthority } from "./taxAuthority";

interface WaitingDocument extends SentDocument {
  readonly tenant_id: string;
  readonly key: string;
  readonly destination: "BETA" | "PRODUCCION";
  readonly attempts: number;
}

const roundMs = 20_000;
const mostAtOnce = 50;

/** Takes documents to the tax authority, each by one sender at a time, until it has judged them. */
export class DocumentSender {
  private timer: NodeJS.Timeout | null = null;
  private round: Promise<void> = Promise.resolve();

  constructor(
    private readonly database: Database,
    private readonly companies: Companies,
    private readonly authority: Pick<TaxAuthority, "send">,
  ) {}

  start(): void {
    this.timer = setInterval(() => {
      this.round = this.round.then(() => this.sendDue()).catch((cause) => console.error(cause));
    }, roundMs);
  }

  async stop(): Promise<void> {
    if (this.timer) clearInterval(this.timer);
    await this.round;
  }

  async sendDue(): Promise<void> {
    const due = await this.database.query<{ tenant_id: string; key: string }>(
      `select tenant_id, key from private.tax_documents where next_attempt_at <= now()
      order by next_attempt_at limit ${mostAtOnce}`,
    );
    for (const { tenant_id, key } of due) await this.send(tenant_id, key);
  }

  /** Does nothing for a document that somebody else is sending, or that isn't due, unless it is asked for. */
  async send(storeId: string, key: string, isAskedFor = false): Promise<void> {
    const document = await this.claim(storeId, key, isAskedFor);
    if (!document) return;
    const judgement = await this.judge(document).catch(
      (cause: unknown): Judgement => ({
        kind: "unjudged",
        message: cause instanceof Error ? cause.message : String(cause),
      }),
    );
    await this.store(document, judgement);
  }

  /** No transaction stays open meanwhile. If this server dies, somebody tries again after three minutes. */
  private async claim(
    storeId: string,
    key: string,
    isAskedFor: boolean,
  ): Promise<WaitingDocument | undefined> {
    // Only what waits for its next turn is PENDING_RETRY: never what is on its way.
    const [claimed] = await this.database.query<{ document: string }>(
      `update private.tax_documents d set status = 'SIGNED_PENDING_SEND', attempts = attempts + 1,
        next_attempt_at = now() + interval '3 minutes'
      where tenant_id = $1 and key = $2 and (next_attempt_at <= now() or ($3 and status = 'PENDING_RETRY'))
      returning row_to_json(d)::text as document`,
      [storeId, key, isAskedFor],
    );
    return claimed && (JSON.parse(claimed.document) as WaitingDocument);
  }

  private async judge(document: WaitingDocument): Promise<Judgement> {
    const { sol } = await this.companies.issuingFor(this.database, document.tenant_id, new Date());
    if (!sol) return { kind: "unjudged", message: "Falta la cuenta SOL de la empresa." };
    return this.authority.send(document, sol, document.destination);
  }

  private async store(document: WaitingDocument, judgement: Judgement): Promise<void> {
    const { tenant_id, key, attempts } = document;
    if (judgement.kind === "unjudged") {
      await this.database.query(
        `update private.tax_documents set status = 'PENDING_RETRY', response_description = $3,
          next_attempt_at = now() + ($4::timestamptz - 'epoch')
        where tenant_id = $1 and key = $2`,
        [tenant_id, key, judgement.message, nextAttemptTime(attempts, 0)],
      );
      return;
    }
    const { code, description, notes, cdr } = judgement;
    await this.database.query(
      `update private.tax_documents set status = $3, response_code = $4, response_description = $5, cdr = $6,
        next_attempt_at = null
      where tenant_id = $1 and key = $2`,
      [
        tenant_id,
        key,
        statusOf(judgement),
        String(code),
        [description, ...notes].filter(Boolean).join(" | "),
        cdr ?? null,
      ],
    );
  }
}

const firstObservation = 4000;

/** REFUSED: the authority won't take the document as it is, but never judged it either. */
function statusOf({ code, notes, cdr }: Extract<Judgement, { kind: "judged" }>): string {
  if (code === 0) return notes.length > 0 ? "ACCEPTED_WITH_WARNINGS" : "ACCEPTED";
  if (code >= firstObservation && cdr) return "ACCEPTED_WITH_WARNINGS";
  return code >= 2000 ? "REJECTED_BY_SUNAT" : "REFUSED";
}
