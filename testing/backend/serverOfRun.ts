import { startTestBackend } from "./testBackend";

/** One server for a whole run of browser tests: it serves the pages of those that need no business of their own. */
export default async function startServerOfRun(): Promise<() => Promise<void>> {
  const backend = await startTestBackend();
  process.env.E2E_ADDRESS = backend.url; // the workers inherit it
  return backend.stop;
}
