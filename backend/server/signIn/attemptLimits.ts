import { neighboursOf, type Origin, placeOf } from "../addresses";
import type { Servers } from "../servers";
import { RequestError } from "../tables/requestError";

/**
 * Whose device an attempt comes from. The account's own ones are those that it trusts and its business's tills;
 * "proved" is one that has just sent the right password. What strangers do never counts against these two.
 */
export type Standing = "own" | "proved" | "stranger";

export interface Attempt extends Origin {
  readonly email: string;
  readonly standing: Standing;
}

/** How often within how long, for each of what the key tells apart. */
interface Limit {
  readonly times: number;
  readonly withinMs: number;
  readonly of: (attempt: Attempt) => string;
  /** Who is still below this one gets through all the same. */
  readonly unlessBelow?: Limit;
}

const minute = 60_000;
const hour = 60 * minute;
const day = 24 * hour;

const ofDevice = (attempt: Attempt) => `${attempt.email} ${placeOf(attempt)}`;
const ofSenderHere = ({ email, sender }: Attempt) => `${email} from ${sender}`;
const ofNeighboursHere = ({ email, sender }: Attempt) => `${email} near ${neighboursOf(sender)}`;
const ofEmail = ({ email }: Attempt) => email;
/** A wide one: behind the address of a mobile network there are many shops. */
const ofSender = ({ sender }: Attempt) => `from ${sender}`;

/**
 * What all strangers have together for one e-mail address is soon used up by somebody with many senders. The address's
 * owner, on a new computer, comes from one that has hardly tried yet: her first attempts of a day don't depend on his.
 */
const sharedByStrangers = (limit: Limit, firstOfDay: number): Limit => ({
  ...limit,
  unlessBelow: { times: firstOfDay, withinMs: day, of: ofNeighboursHere },
});

const onOwnDevice: Limit = { times: 10, withinMs: 5 * minute, of: ofDevice };

export const passwordLimits: Record<Standing, readonly Limit[]> = {
  own: [onOwnDevice],
  proved: [onOwnDevice],
  // A guessed password alone opens no shop: a new device also needs a code by e-mail.
  stranger: [
    { times: 10, withinMs: 15 * minute, of: ofSenderHere },
    sharedByStrangers({ times: 100, withinMs: hour, of: ofEmail }, 5),
    { times: 500, withinMs: hour, of: ofSender },
  ],
};

// A code counts only on the device that asked for it, so a stranger can't even guess at somebody else's.
const codeOnKnownDevice: Limit = { times: 10, withinMs: 15 * minute, of: ofDevice };
export const codeLimits: Record<Standing, readonly Limit[]> = {
  own: [codeOnKnownDevice],
  proved: [codeOnKnownDevice],
  stranger: [{ times: 10, withinMs: hour, of: ofDevice }],
};

export const mailLimits: Record<Standing, readonly Limit[]> = {
  own: [{ times: 5, withinMs: 10 * minute, of: ofDevice }],
  // Whoever knows the password can pass for any number of devices.
  proved: [
    { times: 5, withinMs: 10 * minute, of: ofDevice },
    { times: 20, withinMs: day, of: ofEmail },
  ],
  // The link for a new password is good for an hour: whoever gets no other one has one in his mailbox.
  stranger: [
    { times: 8, withinMs: hour, of: ofSenderHere },
    sharedByStrangers({ times: 20, withinMs: hour, of: ofEmail }, 3),
    { times: 100, withinMs: hour, of: ofSender },
  ],
};

interface Counted {
  readonly attempt: Attempt;
  readonly change: 1 | -1;
}

/** Counts attempts, and refuses those that are too many. */
export class AttemptLimits {
  private readonly counters = new Map<Limit, AttemptCounter>();

  constructor(private readonly limits: Record<Standing, readonly Limit[]>) {
    for (const limit of Object.values(limits).flat().flatMap(withException)) {
      if (!this.counters.has(limit)) this.counters.set(limit, new AttemptCounter(limit.withinMs));
    }
  }

  /**
   * Looks for something by what somebody typed. Only what finds nothing counts; but it does from the start, since many
   * attempts at the same moment are many.
   */
  async attempt<T>(attempt: Attempt, find: () => Promise<T | undefined>): Promise<T | undefined> {
    const takeBack = this.count(attempt);
    let isWrong = false;
    try {
      const found = await find();
      isWrong = found === undefined;
      return found;
    } finally {
      if (!isWrong) takeBack();
    }
  }

  /** Answers how to take it back. */
  count(attempt: Attempt): () => void {
    const limits = this.limits[attempt.standing];
    const isReached = (limit: Limit): boolean =>
      this.counterOf(limit).countOf(keyOf(limit, attempt)) >= limit.times &&
      (!limit.unlessBelow || isReached(limit.unlessBelow));
    if (limits.some(isReached)) {
      const message = "Demasiados intentos. Espere unos minutos.";
      throw new RequestError(429, "over_request_rate_limit", message);
    }
    this.add({ attempt, change: 1 });
    return () => this.add({ attempt, change: -1 });
  }

  /** What is tried at one server counts at all of them. */
  shareWith(servers: Servers, subject: string): void {
    this.add = servers.atAll(subject, this.add);
  }

  private add = ({ attempt, change }: Counted): void => {
    for (const limit of this.limits[attempt.standing].flatMap(withException)) {
      this.counterOf(limit).add(keyOf(limit, attempt), change);
    }
  };

  private counterOf(limit: Limit): AttemptCounter {
    return this.counters.get(limit) as AttemptCounter;
  }
}

const withException = (limit: Limit): readonly Limit[] =>
  limit.unlessBelow ? [limit, limit.unlessBelow] : [limit];

/** A stranger's key must not be another standing's. */
const keyOf = (limit: Limit, attempt: Attempt) => `${attempt.standing} ${limit.of(attempt)}`;

const maxKeys = 10_000;

/** Counts by key, from the first attempt until the time is over. Keeps the keys that were used last. */
export class AttemptCounter {
  private readonly counts = new Map<string, { readonly since: number; readonly count: number }>();

  constructor(private readonly withinMs: number) {}

  countOf(key: string): number {
    return this.current(key)?.count ?? 0;
  }

  add(key: string, change: 1 | -1): void {
    const { since, count } = this.current(key) ?? { since: Date.now(), count: 0 };
    this.counts.delete(key);
    if (count + change <= 0) return;
    this.counts.set(key, { since, count: count + change });
    const [oldest] = this.counts.keys();
    if (this.counts.size > maxKeys && oldest !== undefined) this.counts.delete(oldest);
  }

  private current(key: string) {
    const entry = this.counts.get(key);
    return entry && entry.since > Date.now() - this.withinMs ? entry : undefined;
  }
}
