/** The middle of several runs, in milliseconds, ready to print. */
export async function timeOf(action: () => unknown, runs = 5): Promise<string> {
  const times: number[] = [];
  for (let run = 0; run < runs; run++) {
    const start = performance.now();
    await action();
    times.push(performance.now() - start);
  }
  times.sort((a, b) => a - b);
  return `${(times[Math.floor(runs / 2)] ?? 0).toFixed(1)} ms`;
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
