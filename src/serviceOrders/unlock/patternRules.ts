// The dots of a pattern lie in three rows of three: 1 is at the top left, 9 at the bottom right.

/** The dot at a point of a square area of this size, when it is near enough: the radius is a part of a dot's cell. */
export function patternDotAt(x: number, y: number, size: number, radius: number): number | null {
  if (size <= 0) return null;
  const cell = size / 3;
  const column = Math.floor(x / cell);
  const row = Math.floor(y / cell);
  if (column < 0 || column > 2 || row < 0 || row > 2) return null;
  const distance = Math.hypot(x - (column + 0.5) * cell, y - (row + 0.5) * cell);
  return distance <= cell * radius ? row * 3 + column + 1 : null;
}

/** The pattern with one more dot, and with the one that lies halfway; a dot is never used twice. */
export function extendPattern(pattern: string, dot: number): string {
  if (pattern.includes(String(dot))) return pattern;
  const last = pattern.at(-1);
  const between = last === undefined ? null : dotBetween(Number(last), dot);
  const isPassed = between !== null && !pattern.includes(String(between));
  return `${pattern}${isPassed ? between : ""}${dot}`;
}

function dotBetween(from: number, to: number): number | null {
  const rows = rowOf(from) + rowOf(to);
  const columns = columnOf(from) + columnOf(to);
  return rows % 2 === 0 && columns % 2 === 0 ? (rows / 2) * 3 + columns / 2 + 1 : null;
}

const rowOf = (dot: number): number => Math.floor((dot - 1) / 3);
const columnOf = (dot: number): number => (dot - 1) % 3;

/** Its centre in an area of three by three. */
export const dotCentre = (dot: number) => ({ x: columnOf(dot) + 0.5, y: rowOf(dot) + 0.5 });
