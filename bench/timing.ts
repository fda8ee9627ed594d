/** The middle of several runs, in milliseconds, ready to print. */
export async function timeOf(action: () => unknown, runs = 5): Promise<string> {
  const times: number[] = [];
  for (let run = 0; run < runs; run++) times.push(await millisecondsOf(action));
  return `${middleOf(times).toFixed(1)} ms`;
}

export async function millisecondsOf(action: () => unknown): Promise<number> {
  const start = performance.now();
  await action();
  return performance.now() - start;
}

export const middleOf = (times: readonly number[]): number =>
  times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)] ?? 0;

/** What an operation takes next to a transaction that only writes the same records. */
export function besideBare(times: readonly number[], bareTimes: readonly number[]): string {
  const [time, bare] = [middleOf(times), middleOf(bareTimes)];
  return `${time.toFixed(1)} ms, ${(time / bare).toFixed(2)} times the bare ${bare.toFixed(1)} ms`;
}

/** How long it takes, and for how long at most it keeps the screen from answering. */
export async function timeAndBlockOf(action: () => Promise<unknown>): Promise<string> {
  await pause();
  let longest = 0;
  const blocks = new PerformanceObserver((list) => {
    longest = Math.max(longest, ...list.getEntries().map(({ duration }) => duration));
  });
  blocks.observe({ type: "longtask" }); // the browser tells of those over 50 ms
  const start = performance.now();
  await action();
  const time = performance.now() - start;
  await pause();
  blocks.disconnect();
  const block = longest > 0 ? `longest block ${longest.toFixed(0)} ms` : "no block over 50 ms";
  return `${time.toFixed(0)} ms, ${block}`;
}

const pause = () => new Promise((resolve) => setTimeout(resolve, 100));
