import { neighboursOf } from "../addresses";
import { overloaded } from "../tables/requestError";
import type { Attempt } from "./attemptLimits";

const atOnce = 2;
const longestLine = 40;
const maxAskers = 10_000;

type Asking = Pick<Attempt, "email" | "sender" | "standing">;

interface Waiting {
  readonly asker: string;
  readonly go: () => void;
  readonly refuse: (error: Error) => void;
}

/**
 * Checking a password is slow on purpose, and Node does it where it also reads files. Only a little of it happens at
 * once, so that pages are served meanwhile. Known devices and strangers stand in two lines that take turns, and in each
 * goes first who was served longest ago: whoever asks over and over only keeps himself waiting.
 */
export class PasswordQueue {
  private running = 0;
  private readonly known: Waiting[] = [];
  private readonly strangers: Waiting[] = [];
  /** The one whose turn it is comes first. */
  private lines = [this.known, this.strangers];
  private turns = 0;
  /** Each asker's last turn, the longest ago first. */
  private readonly lastTurns = new Map<string, number>();

  async run<T>(asking: Asking, work: () => Promise<T>): Promise<T> {
    await this.enter(asking);
    try {
      return await work();
    } finally {
      this.running--;
      this.callNext();
    }
  }

  private enter({ email, sender, standing }: Asking): Promise<void> {
    const isStranger = standing === "stranger";
    const line = isStranger ? this.strangers : this.known;
    const asker = isStranger ? neighboursOf(sender) : email;
    return new Promise((go, refuse) => {
      line.push({ asker, go, refuse });
      this.callNext();
      if (line.length > longestLine) this.refuseOne(line);
    });
  }

  private callNext(): void {
    const line = this.lines.find(({ length }) => length > 0);
    if (!line || this.running >= atOnce) return;
    this.lines = [...this.lines.filter((other) => other !== line), line];
    const next = line.reduce((first, one) =>
      this.lastTurnOf(one) < this.lastTurnOf(first) ? one : first,
    );
    line.splice(line.indexOf(next), 1);
    this.noteTurn(next);
    this.running++;
    next.go();
  }

  /** Of those who wait most often, the one who was served last. */
  private refuseOne(line: Waiting[]): void {
    const places = new Map<string, number>();
    for (const { asker } of line) places.set(asker, (places.get(asker) ?? 0) + 1);
    const placesOf = ({ asker }: Waiting) => places.get(asker) ?? 0;
    const refused = line.reduce((last, one) => {
      const more = placesOf(one) - placesOf(last) || this.lastTurnOf(one) - this.lastTurnOf(last);
      return more >= 0 ? one : last;
    });
    line.splice(line.indexOf(refused), 1);
    refused.refuse(overloaded());
  }

  private lastTurnOf({ asker }: Waiting): number {
    return this.lastTurns.get(asker) ?? 0;
  }

  private noteTurn({ asker }: Waiting): void {
    this.lastTurns.delete(asker);
    this.lastTurns.set(asker, ++this.turns);
    const [oldest] = this.lastTurns.keys();
    if (this.lastTurns.size > maxAskers && oldest !== undefined) this.lastTurns.delete(oldest);
  }
}
