let asked: string | undefined;

/** The screen that opens next starts with this filter of its own; without one, as it always does. */
export function askForFilter(filter?: string): void {
  asked = filter;
}

/** The filter that was asked for, if the screen has it. */
export function takeAskedFilter<Filter extends string>(
  filters: readonly Filter[],
): Filter | undefined {
  const taken = filters.find((filter) => filter === asked);
  asked = undefined;
  return taken;
}
