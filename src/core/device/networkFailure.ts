/**
 * Did no answer come? The browsers word it differently ("Failed to fetch", "Load failed", "NetworkError …"); messages
 * of the backend never contain these words.
 */
export const isNetworkFailure = (message: string): boolean =>
  /failed to fetch|fetch failed|load failed|network/i.test(message);
