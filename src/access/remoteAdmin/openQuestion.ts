interface Waiting<Asked, Answer> {
  readonly asked: Asked;
  readonly answer: (answer: Answer) => void;
}

/** A question that somebody's work waits for, until the screen that shows it brings the answer. */
export class OpenQuestion<Asked, Answer> {
  #current: Waiting<Asked, Answer> | null = null;
  readonly #subscribers = new Set<() => void>();

  ask = (asked: Asked): Promise<Answer> =>
    new Promise((resolve) => {
      this.#show({
        asked,
        answer: (answer) => {
          this.#show(null);
          resolve(answer);
        },
      });
    });

  /** What must be asked now; null when nothing waits. */
  current = () => this.#current;

  subscribe = (notify: () => void): (() => void) => {
    this.#subscribers.add(notify);
    return () => this.#subscribers.delete(notify);
  };

  #show(next: Waiting<Asked, Answer> | null): void {
    this.#current = next;
    for (const notify of this.#subscribers) notify();
  }
}
