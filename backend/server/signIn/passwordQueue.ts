import { RequestError } from "../tables/requestError";
import type { Attempt } from "./attemptLimits";

const atOnce = 2;
const longestQueue = 40;
const longestOfSender = 10;

interface Waiting extends Pick<Attempt, "sender" | "standing"> {
  readonly go: () => void;
}

/**
 * Checking a password is slow on purpose, and Node does it where it also reads files. Only a little of it happens at
 * once, so that pages are served meanwhile; what would have to wait for long is refused.
 */
export class PasswordQueue {
  private running = 0;
  private readonly waiting: Waiting[] = [];

  async run<T>(attempt: Attempt, work: () => Promise<T>): Promise<T> {
    await this.enter(attempt);
    try {
      return await work();
    } finally {
      const next = this.waiting.shift();
      if (next) next.go();
      else this.running--;
    }
  }

  private enter({ sender, standing }: Attempt): Promise<void> | undefined {
    if (this.running < atOnce) {
      this.running++;
      return;
    }
    const isStranger = standing === "stranger";
    const ofSender = this.waiting.filter((one) => one.sender === sender).length;
    if (ofSender >= longestOfSender || (isStranger && this.waiting.length >= longestQueue)) {
      const message = "La nube está muy ocupada. Intente de nuevo en unos segundos.";
      throw new RequestError(503, "overloaded", message);
    }
    return new Promise((go) => {
      const place = isStranger ? -1 : this.waiting.findIndex((one) => one.standing === "stranger");
      const end = place < 0 ? this.waiting.length : place;
      this.waiting.splice(end, 0, { sender, standing, go });
    });
  }
}
