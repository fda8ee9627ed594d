// Measures in a real browser, on its real database: `npm run bench` opens this page and prints what it says.

export interface Bench {
  readonly name: string;
  /** Answers the figure, ready to print. */
  run(): Promise<string>;
}

// What needs more than a browser is in `node/`.
const files = import.meta.glob<{ benches?: readonly Bench[] }>(
  ["./*.ts", "!./page.ts", "!./run.ts"],
  {
    eager: true,
  },
);
const wanted = new URLSearchParams(location.search).get("only") ?? "";

/** Answers how many measurements failed. */
async function measure(): Promise<number> {
  let failed = 0;
  for (const [file, { benches = [] }] of Object.entries(files)) {
    if (!file.includes(wanted)) continue;
    for (const bench of benches) {
      const figure = await bench.run().catch((cause: unknown) => {
        failed += 1;
        return `failed: ${String(cause)}`;
      });
      console.log(`${bench.name}: ${figure}`);
    }
  }
  return failed;
}

Object.assign(window, { measured: measure() });
