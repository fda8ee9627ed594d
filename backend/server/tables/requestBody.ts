/** Records have less than ten. At some thousands the embedded database gives up without an error. */
const maxLevels = 100;

/** What a request says, or null when it is no JSON or nested beyond reason. */
export function parseBody(body: string): unknown {
  try {
    const parsed: unknown = JSON.parse(body);
    return hasMoreLevels(parsed, maxLevels) ? null : parsed;
  } catch {
    return null;
  }
}

const hasMoreLevels = (value: unknown, levels: number): boolean =>
  typeof value === "object" &&
  value !== null &&
  (levels === 0 || Object.values(value).some((member) => hasMoreLevels(member, levels - 1)));
