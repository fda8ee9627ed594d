import { randomUUID } from "node:crypto";
import type { Database } from "./database/database";

const comparedForMs = 60_000;

/**
 * The servers on one PostgreSQL: what one of them has to remember, the others know a moment later. The embedded database
 * has only one.
 */
export class Servers {
  private readonly self = randomUUID();
  private readonly subjects = new Map<string, (news: never) => void>();
  private telling: Promise<unknown> = Promise.resolve();
  private start = "";
  /** How far this computer's clock is behind the database's, and when that was seen. */
  private behindMs = 0;
  private comparedAt = 0;

  constructor(
    private readonly database: Database,
    private readonly isShared: boolean,
  ) {}

  /** Answers how to do something here and at all the others, in the same order. */
  atAll<News>(subject: string, act: (news: News) => void): (news: News) => void {
    this.subjects.set(subject, act);
    return (news) => {
      act(news);
      if (!this.isShared) return;
      const notice = JSON.stringify([this.self, subject, news]);
      this.telling = this.telling
        .then(() => this.database.query("select pg_notify('servers', $1)", [notice]))
        .catch(() => {}); // without the database nobody gets in anyway
    };
  }

  /** Notes what the data holds, for devices that know more: it can have been restored from a copy. */
  async noteStart(): Promise<void> {
    const keepLast = this.atAll("start", (start: string) => {
      if (start > this.start) this.start = start;
    });
    if (this.isShared) {
      await this.database.listen("servers", (notice) => this.hear(notice));
      await this.compareClocks();
    }
    const [noted] = await this.database.query<{ start: string }>(
      "select to_json(private.note_server_start()) #>> '{}' as start",
    );
    keepLast(noted?.start ?? "");
  }

  /** The same from all of them: a device looks through all that it knows whenever it hears of another one. */
  get lastStart(): string {
    return this.start;
  }

  /** By the database's clock: those of two computers differ, and devices order by this time what they do. */
  now(): number {
    const isOld = performance.now() - this.comparedAt > comparedForMs;
    if (this.isShared && isOld) this.compareClocks().catch(() => {}); // a minute later once more
    return Date.now() + this.behindMs;
  }

  private async compareClocks(): Promise<void> {
    this.comparedAt = performance.now();
    const askedAt = Date.now();
    const [answer] = await this.database.query<{ now: number }>(
      "select extract(epoch from clock_timestamp())::float8 * 1000 as now",
    );
    const wayMs = (Date.now() - askedAt) / 2;
    const behindMs = Math.round(Number(answer?.now) - askedAt - wayMs);
    // What the way there can explain is no difference.
    if (Math.abs(behindMs - this.behindMs) > wayMs) this.behindMs = behindMs;
  }

  private hear(notice: string): void {
    const [from, subject, news] = JSON.parse(notice) as [string, string, never];
    if (from !== this.self) this.subjects.get(subject)?.(news);
  }
}
