/**
 * Stops the guessing of an account's password or code. The limit for one place is strict; the one for
 * all places together is wide, so that a stranger can't easily keep the owner out.
 */
export class GuessLimiter {
  constructor(
    private readonly fromOnePlace: AttemptLimiter,
    private readonly inAll: AttemptLimiter,
  ) {}

  isBlocked(email: string, from: string): boolean {
    return this.fromOnePlace.isBlocked(`${email} ${from}`) || this.inAll.isBlocked(email);
  }

  count(email: string, from: string): void {
    this.fromOnePlace.count(`${email} ${from}`);
    this.inAll.count(email);
  }

  clear(email: string, from: string): void {
    this.fromOnePlace.clear(`${email} ${from}`);
  }
}

/** Counts what may only happen so often within a time. */
export class AttemptLimiter {
  private readonly attempts = new Map<string, number[]>();

  constructor(
    private readonly limit: number,
    private readonly windowMs: number,
  ) {}

  isBlocked(key: string): boolean {
    return this.recent(key).length >= this.limit;
  }

  count(key: string): void {
    this.attempts.set(key, [...this.recent(key), Date.now()]);
    if (this.attempts.size > maxKeys) this.forgetOld();
  }

  clear(key: string): void {
    this.attempts.delete(key);
  }

  private recent(key: string): number[] {
    const start = Date.now() - this.windowMs;
    return (this.attempts.get(key) ?? []).filter((time) => time > start);
  }

  private forgetOld(): void {
    for (const key of this.attempts.keys()) {
      if (this.recent(key).length === 0) this.attempts.delete(key);
    }
  }
}

const maxKeys = 10_000;
