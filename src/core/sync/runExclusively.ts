const chains = new Map<string, Promise<unknown>>();

/**
 * Runs actions of the same name one after another, in the order of the calls, also across the tabs of one browser. Where
 * the page has no locks (plain http on the shop's own network) only this tab's wait for each other.
 */
export async function runExclusively<Result>(
  name: string,
  action: () => Promise<Result>,
): Promise<Result> {
  const locks = globalThis.navigator?.locks;
  if (locks) return locks.request(name, action);

  const result = (chains.get(name) ?? Promise.resolve()).catch(() => {}).then(action);
  chains.set(name, result);
  return result;
}
