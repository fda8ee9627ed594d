/** A copy in which every key, however deep, is written `likeThis` in place of `like_this`. */
export const toCamelKeys = (value: unknown): unknown =>
  renameKeys(value, (key) => key.replace(/_([a-z])/g, (_, letter: string) => letter.toUpperCase()));

/** The way back: what is written to a table of the backend. */
export const toSnakeKeys = (value: unknown): unknown => renameKeys(value, toSnakeCase);

export const toSnakeCase = (key: string): string =>
  key.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);

function renameKeys(value: unknown, rename: (key: string) => string): unknown {
  if (Array.isArray(value)) return value.map((item) => renameKeys(item, rename));
  if (typeof value !== "object" || value === null) return value;
  return Object.fromEntries(
    Object.entries(value).map(([key, member]) => [rename(key), renameKeys(member, rename)]),
  );
}
