const turnLengthMs = 30;

/** For long work on a device that sells meanwhile: the screen gets its turn every few milliseconds. */
export class Turns {
  #start = performance.now();

  get isOver(): boolean {
    return performance.now() - this.#start > turnLengthMs;
  }

  /** Await it when a turn is over. */
  async next(): Promise<void> {
    await letScreenAnswer();
    this.#start = performance.now();
  }
}

/** Runs work that yields wherever it may be interrupted. */
export async function inTurns<Result>(work: Generator<unknown, Result>): Promise<Result> {
  const turns = new Turns();
  for (;;) {
    const step = work.next();
    if (step.done) return step.value;
    if (turns.isOver) await turns.next();
  }
}

export const mapInTurns = <Item, Result>(
  items: readonly Item[],
  convert: (item: Item) => Result,
): Promise<Result[]> => inTurns(mapping(items, convert));

function* mapping<Item, Result>(items: readonly Item[], convert: (item: Item) => Result) {
  const results: Result[] = [];
  for (const item of items) {
    results.push(convert(item));
    yield;
  }
  return results;
}

/** By a message: browsers let the timers of a page in the background fire only once a second. */
export const letScreenAnswer = (): Promise<void> =>
  new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
